import { computed, watch } from 'vue'
import { dispatch } from '@/apps/actions'
import { useOpenRow } from '@/components/lists/useOpenRow'
import { onPublished } from '@/components/onPublished'
import { checkItemToSubEvent, progressOf, UNFINISHED_FILTER, type CheckList } from '@/model/checkList'
import { ContentClass, EventClass } from '@/model/eventClasses'
import { getCheckList, type ListItem } from '@/model/eventCodes'
import { isOver, type DEvent } from '@/model/events'
import { useContentCard, type ContentCardProps } from '@/event/useContentCard'
import { useListFilter } from '@/event/items/useListFilter'
import { useListItems } from '@/event/items/useListItems'
import { updateTask } from '@/event/items/tasks'
import { PubsubTags } from '@/event/tags'
import { $utils } from '@/services'

const { isSameQNObject, uiService } = $utils

/** The lines of one check list and what can be done with them. */
export function useCheckItems(props: Readonly<ContentCardProps<CheckList>>) {
  const list = () => props.obj as CheckList

  const filter = useListFilter(ContentClass.CheckList, list)
  const isFiltered = computed(() => filter.isSet(UNFINISHED_FILTER))
  const card = useContentCard<CheckList>(props, async ({ idCode }) => {
    const vars = isFiltered.value ? { filter: { state: 0 } } : {}
    return (await uiService.executeBffAction(getCheckList, { object: { idCode }, vars })).result
  })
  const items = useListItems(list, card, {
    kind: ContentClass.CheckList,
    add: (object, vars) => dispatch('apps/durationevent/addCheckItem', { object, vars }),
    remove: object => dispatch('apps/durationevent/delCheckItem', { object }),
    setIndex: (object, index) => dispatch('apps/durationevent/setCheckItemIndex', { object, vars: { index } }),
    setTitle: (object, title, before) =>
      dispatch('apps/durationevent/setCheckItem', {
        object,
        vars: { title, ...(before !== undefined && { _base: { title: before } }) },
      }),
  })

  /** Lines whose tick the server hasn't answered yet. */
  const ticking = new Set<string>()
  async function tick(item: ListItem) {
    const { idCode } = item
    if (ticking.has(idCode)) return
    ticking.add(idCode)
    const state = item.state === 1 ? 0 : 1
    item.state = state
    const saved = items.save(() => dispatch('apps/durationevent/setCheckItem', { object: { idCode }, vars: { state } }))
    await items.changed(saved, () => (item.state = 1 - state))
    ticking.delete(idCode)
  }

  const toSubEvent = ({ idCode }: ListItem) =>
    items.elsewhere(() => uiService.executeBffAction(checkItemToSubEvent, { object: { idCode } }))

  const { openRow } = useOpenRow()
  const open = ({ idCode, classCodes, title }: DEvent) =>
    openRow({ idCode, classCodes, title }, { objectChanged: items.reload })

  /** The task to which a line refers was renamed, finished, deleted or given to somebody, maybe on this very page. */
  for (const tag of [PubsubTags.DEventTitleStateChanged, PubsubTags.DEventMember])
    onPublished(tag, EventClass.Event, (_topic, changed) => {
      for (const item of items.items.value.filter(({ event }) => event && isSameQNObject(event, changed))) {
        updateTask(item, changed)
        item.state = Number(isOver(item.event))
      }
    })

  const progress = computed(() => progressOf({ ...list(), items: items.shown.value }))
  /** Shown behind the title while the list is folded. */
  watch(progress, remark => list().items && (list().remark = remark))
  return {
    ...items,
    card,
    isFiltered,
    chooseFilter: () => filter.choose(items.reload),
    tick,
    toSubEvent,
    open,
    progress,
  }
}
export type CheckItems = ReturnType<typeof useCheckItems>
