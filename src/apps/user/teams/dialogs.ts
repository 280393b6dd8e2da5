import type { Application, Company, EarlierRegistration } from '@/model/companies'
import { dialog } from '@/services/dialogs'

/** The name of a new workspace. */
export const nameTeam = dialog<object, { name: string }>('user/dialogs/DlgRegisterTeam', {
  size: 'middle',
})

interface Applying {
  company: Company
  fellowAux: EarlierRegistration
  applyInfo: Omit<Application, 'company'> & { phone: string }
}
/** How the user gets into a company that knows his name under another number. */
export const confirmApply = dialog<{ vars: Applying }>('user/dialogs/DlgConfirmApply', {
  size: 'middle',
})
