import type { PageHandle } from '@/kit/pages'
import { TeamClass } from '@/model/teams'
import { $utils } from '@/services'
import { userState } from '../state'

/** Lets the user look for his company among those that he isn't in yet. */
export function joinCompany(page: PageHandle) {
  const companyAddedList = userState.teamList.filter(team => $utils.isClass(team, TeamClass.Company))
  const view = { viewPath: 'user/dialogs/DlgSelectCompany' } as const
  $utils.uiService.showDialog(page, { size: 'middle', title: '加入公司' }, { vars: { companyAddedList }, view })
}
