import type { ContentLink, DEvent } from '@/model/events'
import type { FinanceContent } from '@/model/finance'
import { dialog } from '@/services/dialogs'

interface OfMoney {
  vars: { link?: ContentLink; financeContent: FinanceContent; event: DEvent }
}
export const planBudget = dialog<OfMoney>('finance/dialogs/DlgBudget')
/** Whoever leaves it may have deleted entries. */
export const browseEntries = dialog<OfMoney, never>('finance/dialogs/DlgFinanceDetail')
