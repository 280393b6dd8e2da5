import { currentPage } from '@/kit/pages'
import type { PageHandle } from '@/kit/pages/types'
import { actionSheet } from '@/kit/voices'
import type { ActionRecord, ViewRecord } from '@/model/actions'
import type { ObjectRecord } from '@/model/objects'
import { askActions } from './calls'
import { DC } from './dc'

interface PopMenu {
  sender?: PageHandle | null
  object?: Partial<ObjectRecord> | null
  view?: ViewRecord
  vars?: Record<string, unknown>
  /** the menu fetches the object's actions itself */
  autoLoadActions?: boolean
  actions?: ActionRecord[]
  events?: { confirm?: (action: ActionRecord) => unknown }
}

/** The pop menu of the wide layout, which every page has under the name "frmPopMenuDialog". */
export interface PopMenuFrame {
  showDialog(menu: { actions: ActionRecord[]; success(action: ActionRecord): unknown }, tap?: Event): void
}

/** Lets the user choose one of the actions; the caller runs it. */
export async function showPopMenu(_sender: PageHandle | null | undefined, menu: PopMenu, tap?: Event) {
  const actions = menu.autoLoadActions ? await loadActions(menu) : (menu.actions ?? [])
  const shown = actions.filter(action => action.visible !== false)
  if (!shown.length) return
  const success = (action: ActionRecord) => menu.events?.confirm?.(action)
  const frame = currentPage()?.refs.get('frmPopMenuDialog') as PopMenuFrame | undefined
  if (DC.isWideMode && frame) return frame.showDialog({ actions: shown, success }, tap)
  const chosen = await actionSheet({ items: shown.map(action => action.title ?? action.name ?? '') })
  if (shown[chosen]) success(shown[chosen])
}

export async function loadActions({ object, view, vars }: PopMenu): Promise<ActionRecord[]> {
  const { result } = await askActions({ group: DC.GroupSovf.menu }, { object, view, vars })
  return result ?? []
}
