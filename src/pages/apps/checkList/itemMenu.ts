/*
 * Builds the menu for one line of a check list. Entries that make no sense for the line are left
 * out, and the work itself is handed to the check list's own methods. Moving elsewhere, removing
 * and converting close the editor through done before they start; moving up or down leaves it
 * open.
 */
import { actionSheet, modal } from '@/kit/voices'
import type { ActionRecord } from '@/model/actions'
import type { ListItem } from '@/model/eventCodes'
import { $utils } from '@/services'
import { isReference } from './checkItems'
import type { CheckItems } from './useCheckItems'

const { customStart } = $utils.DC.MenuOrder

/** What can be done with a line beside writing it. `done` closes its editor. */
export function itemMenu(item: ListItem, checks: CheckItems, done: () => void): ActionRecord[] {
  // Read once when the menu is built, so that the names offered and the list chosen by index
  // belong together.
  const others = checks.otherLists()
  const entry = (functionCode: string, name: string, order: number, onExecute: () => unknown) => ({
    functionCode,
    functionType: 0,
    name,
    order: customStart + order,
    onExecute,
  })

  async function moveTo() {
    const items = others.map(({ name }) => name)
    // An answer that is no index of the list finds nothing, and the line stays where it is.
    const chosen = others[await actionSheet({ title: '移动到', items, color: '#008AFF' })]
    if (!chosen) return
    done()
    await checks.moveTo(item, chosen.link)
  }
  async function remove() {
    // For a reference the question speaks of deleting the link, not the thing itself.
    const what = isReference(item) ? '删除关联' : '删除'
    const { confirm } = await modal({ title: '询问', content: `确定要${what} ${item.title ?? ''} 吗?` })
    if (!confirm) return
    done()
    await checks.remove(item)
  }
  async function toSubEvent() {
    done()
    await checks.toSubEvent(item)
  }

  // The orders leave gaps between entries. A line without a neighbour above or below lacks the
  // matching move, and a reference can't be converted into a sub-event.
  return [
    ...(others.length ? [entry('moveTo', '移动到', 120, moveTo)] : []),
    ...(isReference(item) ? [] : [entry('toSubEvent', '转为子项', 125, toSubEvent)]),
    ...(checks.neighbour(item, -1) ? [entry('moveUp', '上移', 130, () => checks.move(item, -1))] : []),
    ...(checks.neighbour(item, 1) ? [entry('moveDown', '下移', 140, () => checks.move(item, 1))] : []),
    entry('delete', '删除', 150, remove),
  ]
}
