import type { ActionRecord } from '@/model/actions'
import { $utils } from '@/services'

/** Actions by their group; one that names none belongs to "0". */
export function groupsOf(actions: ActionRecord[]) {
  const groups: { id: string; children: ActionRecord[] }[] = []
  for (const action of actions) {
    const id = String(action.group ?? 0)
    const group = groups.find(each => each.id === id)
    if (group) group.children.push(action)
    else groups.push({ id, children: [action] })
  }
  return $utils.sortBy(groups, 'id')
}

interface Point {
  x: number
  y: number
}

/** Where the user tapped, or what he is at with the keyboard; nothing when the event doesn't tell. */
export function pointOf(event?: Event): Point | undefined {
  if (event?.type === 'keydown' && event.target instanceof Element) {
    const { x, bottom: y } = event.target.getBoundingClientRect()
    return { x, y }
  }
  const { clientX, clientY } = ((event as TouchEvent)?.touches?.[0] ?? event ?? {}) as Partial<MouseEvent>
  if (clientX === undefined || clientY === undefined) return undefined
  return { x: clientX, y: clientY }
}
