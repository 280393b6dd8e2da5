import { nextTick, shallowRef } from 'vue'
import { toast } from '@/kit/voices'
import type { ActionRecord } from '@/model/actions'
import { silently } from '@/services/gateway'
import { menuEntries } from './actionMenu'
import { withLateMark } from './lateMark'

/** The chosen entry's menu has to close before the next one opens. */
const SUB_MENU_DELAY = 20

interface ActionMenu {
  /** loads the actions anew: what the user may do can have changed */
  refresh(): Promise<void>
  loaded(): ActionRecord[]
  /** shows `shownActions` */
  show(): unknown
}

export function useActionMenu({ refresh, loaded, show }: ActionMenu) {
  const shownActions = shallowRef<ActionRecord[]>([])
  let isLoading = false

  async function open(actions: ActionRecord[]) {
    shownActions.value = actions
    await nextTick()
    show()
  }
  const openGroup = (actions: ActionRecord[]) => setTimeout(() => void open(actions), SUB_MENU_DELAY)

  /** Shows the server's actions together with further ones of the owner. */
  async function popupMenu(extra: ActionRecord[] | (() => Promise<ActionRecord[]>) = []) {
    if (isLoading) return
    isLoading = true
    try {
      let failure: unknown
      // with what is known already the menu opens all the same
      const refreshed = silently(refresh).catch(error => (failure = error))
      const [more] = await withLateMark(Promise.all([typeof extra === 'function' ? extra() : extra, refreshed]))
      const actions = [...loaded(), ...more]
      if (actions.length) await open(menuEntries(actions, openGroup))
      else if (failure) toast((failure as Error).message || '操作失败')
    } finally {
      isLoading = false
    }
  }

  return { shownActions, popupMenu }
}
