import { nextTick, shallowRef } from 'vue'
import type { ActionRecord } from '@/model/actions'
import { showFailure } from '@/services/failure'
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
      const refreshed = refresh().catch(error => (failure = error))
      const [more] = await withLateMark(Promise.all([typeof extra === 'function' ? extra() : extra, refreshed]))
      const actions = [...loaded(), ...more]
      if (actions.length) await open(menuEntries(actions, openGroup))
      else if (failure) showFailure(failure)
    } finally {
      isLoading = false
    }
  }

  return { shownActions, popupMenu }
}
