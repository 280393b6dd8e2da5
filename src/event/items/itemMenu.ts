import { actionSheet, modal } from '@/kit/voices'
import type { ActionRecord } from '@/model/actions'
import { EventRight } from '@/model/eventClasses'
import type { ListItem } from '@/model/eventCodes'
import { isDenied } from '@/model/events'
import { $utils } from '@/services'
import { mayEndAgreements } from '../agreements'
import { isReference } from './listItems'
import type { ListItems } from './useListItems'

const { customStart } = $utils.DC.MenuOrder

export const menuEntry = (
  functionCode: string,
  name: string,
  order: number,
  onExecute: () => unknown,
): ActionRecord => ({ functionCode, functionType: 0, name, order: customStart + order, onExecute })

/** What can be done with a line beside writing it. `done` closes its editor. */
export function itemMenu(item: ListItem, items: ListItems, done: () => void): ActionRecord[] {
  const others = items.otherLists()
  // a reference goes without its event
  const mayRemove = isReference(item) || !isDenied(item.event, EventRight.editPlace)

  async function moveTo() {
    const names = others.map(({ name }) => name)
    const chosen = others[await actionSheet({ title: '移动到', items: names, color: '#008AFF' })]
    if (!chosen) return
    done()
    await items.moveToList(item, chosen.link)
  }
  async function remove() {
    const what = isReference(item) ? '删除关联' : '删除'
    const { confirm } = await modal({ title: '询问', content: `确定要${what} ${item.title ?? ''} 吗?` })
    if (!confirm || (item.event && !isReference(item) && !(await mayEndAgreements(item.event)))) return
    done()
    await items.remove(item)
  }

  return [
    ...(others.length ? [menuEntry('moveTo', '移动到', 120, moveTo)] : []),
    ...(items.neighbour(item, -1) ? [menuEntry('moveUp', '上移', 130, () => items.move(item, -1))] : []),
    ...(items.neighbour(item, 1) ? [menuEntry('moveDown', '下移', 140, () => items.move(item, 1))] : []),
    ...(mayRemove ? [menuEntry('delete', '删除', 150, remove)] : []),
  ]
}
