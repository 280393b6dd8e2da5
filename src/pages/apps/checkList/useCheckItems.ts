import { computed } from 'vue'
import { dispatch } from '@/app/actions'
import { hideLoading, showLoading } from '@/kit/voices'
import type { CheckList } from '@/model/checkList'
import { checkItemToSubEvent } from '@/model/checkList'
import type { ListItem } from '@/model/eventCodes'
import type { ContentLink } from '@/model/events'
import type { useContentCard, Notice } from '@/pages/apps/durationevent/containers/useContentCard'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import type { Reply } from '@/services/reply'
import { indexAt, isShown, otherLists } from './checkItems'

type Card = ReturnType<typeof useContentCard<CheckList>>

/**
 * The lines of one check list and what can be done with them. The card draws them and the editor writes them, on the
 * same records. A change shows at once, and goes back when the server refuses.
 */
export function useCheckItems(list: () => CheckList, card: Card, notice: Notice) {
  const items = computed(() => list().items ?? [])
  const shown = computed(() => items.value.filter(isShown))
  const setItems = (changed: ListItem[]) => (list().items = changed)
  const placeIn = (all: ListItem[], { idCode }: ListItem) => all.findIndex(item => item.idCode === idCode)
  const without = ({ idCode }: ListItem) => items.value.filter(item => item.idCode !== idCode)

  async function save<Result>(action: string, object: object, vars?: object) {
    const reply = await card.execute<Reply<Result>>(`apps/durationevent/${action}`, { object, vars })
    if (card.link.value) notice('linkContentLoaded', card.link.value)
    return reply?.result
  }
  /** False when it failed, which the user has been told. */
  async function changed(work: Promise<unknown>, undo?: () => void) {
    try {
      await work
      return true
    } catch (error) {
      undo?.()
      showFailure(error)
      return false
    }
  }

  async function add(title: string): Promise<ListItem> {
    const { idCode } = list()
    const parentEvent = { idCode: card.devent.value?.idCode }
    const made = (await save<ListItem>('addCheckItem', { idCode }, { parentEvent, title, index: null }))!
    setItems([...without(made), made])
    return items.value.at(-1)!
  }

  async function setTitle(item: ListItem, title: string) {
    await save('setCheckItem', item, { title })
    item.title = title
    // the list may have been loaded again while the user was writing
    Object.assign(items.value[placeIn(items.value, item)] ?? {}, { title, newEditing: false })
  }

  function tick(item: ListItem) {
    const state = item.state === 1 ? 0 : 1
    item.state = state
    return changed(save('setCheckItem', { idCode: item.idCode }, { state }), () => (item.state = 1 - state))
  }

  function remove(item: ListItem) {
    const before = items.value
    setItems(without(item))
    return changed(save('delCheckItem', { idCode: item.idCode }), () => setItems(before))
  }

  /** The shown line so many places below, or above. */
  function neighbour(item: ListItem, by: number): ListItem | undefined {
    const place = placeIn(shown.value, item)
    return place < 0 ? undefined : shown.value[place + by]
  }
  /** Lines that aren't shown keep their places between the others. */
  function move(item: ListItem, by: number) {
    const next = neighbour(item, by)
    if (!next) return
    const before = items.value
    const place = placeIn(before, next)
    const order = without(item)
    order.splice(place, 0, item)
    const index = indexAt(order, place)
    order[place] = { ...item, index }
    setItems(order)
    return changed(save('setCheckItemIndex', { idCode: item.idCode }, { index }), () => setItems(before))
  }

  /** The event holds more than this list, so all of it is loaded again. */
  async function elsewhere(work: () => Promise<unknown>) {
    showLoading('执行中...', { mask: true })
    if (await changed(work())) {
      notice('contentChanged')
      notice('refresh', { reload: true })
    }
    hideLoading()
  }
  const LAST = 9999
  const moveTo = ({ idCode }: ListItem, { content }: ContentLink) =>
    elsewhere(() =>
      dispatch('apps/durationevent/setSubEventIndex', {
        vars: { object: { idCode }, source: { idCode: content!.idCode }, index: LAST },
      }),
    )
  const toSubEvent = ({ idCode }: ListItem) =>
    elsewhere(() => $utils.uiService.executeBffAction(checkItemToSubEvent, { object: { idCode } }))

  return {
    shown,
    canEdit: card.canEdit,
    reload: () => card.loadData(true),
    add,
    setTitle,
    tick,
    remove,
    move,
    neighbour,
    moveTo,
    toSubEvent,
    otherLists: () => otherLists(card.devent.value?.contentLinks, list().idCode),
  }
}
export type CheckItems = ReturnType<typeof useCheckItems>
