/*
 * Joins the general handling of list lines with what is special to check lists: ticking,
 * filtering, converting and progress. The card loads the list, the shared list logic adds,
 * removes, renames and moves lines, and the result offers both together. Lines that refer to a
 * task also follow changes announced elsewhere through a subscription that lives as long as the
 * component.
 */
import { computed, onBeforeUnmount, watch } from 'vue'
import { useOpenRow } from '@/components/lists/useOpenRow'
import { checkItemToSubEvent, progressOf, UNFINISHED_FILTER, type CheckList } from '@/model/checkList'
import { ContentClass, EventClass } from '@/model/eventClasses'
import { getCheckList, type ListItem } from '@/model/eventCodes'
import type { DEvent } from '@/model/events'
import { isClass } from '@/model/objects'
import {
  useContentCard,
  type ContentCardProps,
  type Notice,
} from '@/pages/apps/durationevent/containers/useContentCard'
import { useListItems } from '@/pages/apps/durationevent/listItems/useListItems'
import { PubsubTags } from '@/pages/apps/durationevent/tags'
import { $utils } from '@/services'

const { DC, getChildSettingKey_object, isSameQNObject, subscribe, uiService, unsubscribe } = $utils

/** The lines of one check list and what can be done with them. */
export function useCheckItems(props: Readonly<ContentCardProps<CheckList>>, notice: Notice) {
  // Read through a function, so that each use gets the object the props hold at that moment.
  const list = () => props.obj as CheckList

  // The key contains the list, so each list keeps its own filter setting.
  const filterKey = () =>
    `${getChildSettingKey_object(DC.settingKeys.KEY_contentLink_filter, list())}_${UNFINISHED_FILTER}`
  const isFiltered = computed(() => !!props.params?.devent?._settings_local?.[filterKey()])
  const card = useContentCard<CheckList>(props, notice, async ({ idCode }) => {
    const vars = isFiltered.value ? { filter: { state: 0 } } : {}
    return (await uiService.executeBffAction(getCheckList, { object: { idCode }, vars })).result
  })
  const items = useListItems(list, card, notice, {
    kind: ContentClass.CheckList,
    add: 'addCheckItem',
    remove: 'delCheckItem',
    setIndex: 'setCheckItemIndex',
    setTitle: ['setCheckItem', 'title'],
  })

  // Loading reads the filter setting, so the notice that flips it has to go out first.
  function filter() {
    notice('updateLocalSettings', { settings: { [filterKey()]: !isFiltered.value } })
    return card.loadData(true)
  }

  function tick(item: ListItem) {
    const { idCode } = item
    // Everything but 1 counts as unfinished, so a line without a state becomes finished at the
    // first tick.
    const state = item.state === 1 ? 0 : 1
    // The tick shows at once. The function given to items.changed below sets the opposite state
    // again: after ticking to 1 it restores 0.
    item.state = state
    const run = card.execute('apps/durationevent/setCheckItem', { object: { idCode }, vars: { state } })
    return items.changed(run.then(items.told), () => (item.state = 1 - state))
  }

  const toSubEvent = ({ idCode }: ListItem) =>
    items.elsewhere(() => uiService.executeBffAction(checkItemToSubEvent, { object: { idCode } }))

  const { openRow } = useOpenRow()
  // Reloads the lines when the opened page reports a change to its object.
  const open = ({ idCode, classCodes, title }: DEvent) =>
    openRow({ idCode, classCodes, title }, { objectChanged: items.reload })

  /** The task to which a line refers was renamed or finished somewhere else. */
  const heard = subscribe<DEvent>(PubsubTags.DEventTitleStateChanged, EventClass.Event, (_topic, changed) => {
    // Several lines may refer to the same task, so all matches are updated; lines without an event
    // are skipped.
    for (const item of items.items.value.filter(({ event }) => event && isSameQNObject(event, changed))) {
      const event = { ...item.event, ...changed }
      // The line takes its title from the merged event, and its state is 1 if that event has the
      // finished class, else 0.
      Object.assign(item, { event, title: event.title, state: Number(isClass(event, EventClass.Finished)) })
    }
  })
  // Without this the subscription would outlive the component and go on changing lines that nobody
  // sees.
  onBeforeUnmount(() => unsubscribe(heard))

  // The watch below copies this into the remark only once the list has its items, so a folded list
  // that isn't loaded keeps the remark it came with.
  const progress = computed(() => progressOf(list()))
  /** Shown behind the title while the list is folded. */
  watch(progress, remark => list().items && (list().remark = remark))
  return { ...items, card, isFiltered, filter, tick, toSubEvent, open, progress }
}
export type CheckItems = ReturnType<typeof useCheckItems>
