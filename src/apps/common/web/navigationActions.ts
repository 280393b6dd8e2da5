import { navigateBack as goBack } from '@/kit/pages'
import type { ViewRecord } from '@/model/actions'
import { $utils } from '@/services'
import type { EnterParams } from '@/services/enterField'
import type { CallParams } from '@/services/params'

const { DC, qnLogs, uiService, viewService } = $utils

/** Rejects when no page shows the object. */
export async function enterField(params: EnterParams & { vars?: { group?: string } }): Promise<void> {
  const group = params.vars?.group ?? DC.GroupSovv.detailPage
  if (!(await uiService.enterField({ group }, params))) return Promise.reject()
}

export const navigateBack = ({ vars }: CallParams<{ delta?: number }> = {}): Promise<void> => goBack(vars?.delta)

/** For menus: the view stands in the entry's parameters. */
export async function gotoPage(params: CallParams<{ view?: ViewRecord }> & { view?: ViewRecord }): Promise<void> {
  const view = params.view ?? params.vars?.view
  if (!view?.viewPath) return qnLogs.log('未指定跳转视图')
  await viewService.gotoPage({}, params, view)
}
