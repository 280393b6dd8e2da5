import type { TreeEvent, TreeList } from '@/model/moving'

/** A task list with the event that holds it and the events that live in it. */
export interface ShownList extends TreeList {
  event: TreeEvent
  events: TreeEvent[]
}

/** People may take a title away. */
export const nameOf = ({ title }: { title?: string }) => title || '（空）'

export const listsOf = (event: TreeEvent): ShownList[] =>
  (event.subItemLists ?? []).map(list => ({
    ...list,
    title: nameOf(list),
    event,
    events: (event.children ?? []).filter(({ source }) => source?.idCode === list.idCode),
  }))

/** Why an event can't be put into a list. */
export function refusalOf({ idCode }: { idCode: string }, list?: ShownList) {
  if (!list) return '请选择列表'
  return list.events.some(event => event.idCode === idCode) ? '不能移动到当前列表' : undefined
}

/** From the top of the tree down to an event; empty when it isn't there. */
export function wayTo(root: TreeEvent, idCode?: string): TreeEvent[] {
  if (root.idCode === idCode) return [root]
  for (const child of root.children ?? []) {
    const way = wayTo(child, idCode)
    if (way.length) return [root, ...way]
  }
  return []
}

type Named = { idCode: string }
const has = (chosen: Named[], { idCode }: Named) => chosen.some(one => one.idCode === idCode)

/** A tap takes up what isn't chosen and puts back what is. Of `single` things a new one replaces the last. */
export function toggled<Item extends Named>(chosen: Item[], item: Item, single: boolean): Item[] {
  if (has(chosen, item)) return chosen.filter(({ idCode }) => idCode !== item.idCode)
  return single ? [item] : [...chosen, item]
}
