import type { ActionRecord } from '@/model/actions'
import { MenuOrder } from '@/model/constants'

const MENU_ICON = '\ue6a3'

const sorted = (actions: ActionRecord[]) => {
  const place = ({ order }: ActionRecord) => order || Number.MAX_SAFE_INTEGER
  return [...actions].sort((a, b) => place(a) - place(b))
}

/**
 * The entries of a menu: ascending by their order, those without one last. Actions that name the same `menuGroup` stand
 * behind one entry, after everything that has an order of its own.
 */
export function menuEntries(actions: ActionRecord[], openGroup: (actions: ActionRecord[]) => unknown): ActionRecord[] {
  const groups = new Map<string, ActionRecord[]>()
  const single: ActionRecord[] = []
  for (const action of actions) {
    const name = action.clientOptions?.menuGroup
    if (name) groups.set(name, [...(groups.get(name) ?? []), action])
    else single.push(action)
  }
  const entries = [...groups].map(([name, members], index): ActionRecord => {
    const subActions = sorted(members)
    return {
      functionType: -1,
      functionCode: name,
      name,
      icon: MENU_ICON,
      order: MenuOrder.customEnd + 100 + index,
      enabled: true,
      visible: true,
      subActions,
      onExecute: () => openGroup(subActions),
    }
  })
  return sorted([...single, ...entries])
}
