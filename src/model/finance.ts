import type { Based } from './based'
import { bff, query } from './codes'
import type { Attachment } from './events'
import type { UserRecord } from './objects'

export const FinanceClass = {
  Content: 'kelbo.finance.content.FinanceContent',
  Pay: 'kelbo.finance.FinancePayDetail',
  Income: 'kelbo.finance.FinanceIncomeDetail',
  /** the sums couldn't be brought up to date */
  UpdateError: 'kelbo.finance.state.FinanceUpdateError',
} as const

type Named = { idCode: string }

/** What was spent and earned, and what was planned; 0 for no plan. */
export interface FinanceSummary {
  idCode?: string
  title?: string
  classCodes?: string[]
  message?: string
  paySum: number
  incomeSum: number
  budgetPay: number
  budgetIncome: number
}

/** Another event whose money may count here too. */
export interface FinanceRefer extends Named {
  /** 0 not at all, 1 what was spent and earned, 2 what was planned, 3 both */
  sumMode: number
  /** its expenses count as income, and the reverse */
  exchange: boolean
  referTo: FinanceSummary
}

export interface Budget {
  /** the plan follows what the parts have planned */
  autoSumPay: boolean
  autoSumIncome: boolean
  budgetPay: number
  budgetIncome: number
  /** tells the creator once more than this part of the plan is spent, in percent */
  checkPay: boolean
  checkPayRate: number
  /** tells the creator once less than this is left */
  checkRest: boolean
  checkRestValue: number
}

export interface FinanceContent extends Partial<Budget> {
  idCode: string
  readonly?: boolean
  finance?: FinanceSummary
  /** what the parts have planned together */
  budgetPaySum?: number
  budgetIncomeSum?: number
  /** what the sums are made of; only a snapshot has it here */
  details?: { entries: FinanceEntry[]; parts: FinanceSummary[] }
}

export interface BudgetType extends Named {
  name: string
  price?: number
  remark?: string
  children?: BudgetType[]
}

export interface FinanceEntry extends Named {
  classCodes?: string[]
  value?: number
  budgetTypes?: Pick<BudgetType, 'name'>[]
  remark?: string
  attachments?: Attachment[]
  createTime?: string
  creator?: UserRecord
}

const code = (name: string) => `kelbo.config.finance.bff.${name}`

export const getFinance = bff<Named, FinanceContent>(code('content.financeContent.get'))
export const setBudget = bff<Budget & Based<Budget> & { object: Named; budgetIncomeTypes: []; budgetPayTypes: [] }>(
  code('content.financeContent.budget.set'),
)
/** An entry that counts once it is saved; files can be put to it before that. */
export const prepareEntry = bff<{ object: Named }, FinanceEntry>(code('content.financeContent.detail.prepare'))
export const saveEntry = bff<{
  object: Named
  /** where it belongs, since the server forgets what was prepared long ago */
  content?: Named
  budgetType?: Omit<BudgetType, 'children'>
  createTime: string
  value: number
  remark: string
  isPay: boolean
}>(code('content.financeContent.detail.upsert'))
export const deleteEntry = bff<{ object: Named }>(code('content.financeContent.detail.del'))
type Counting = Pick<FinanceRefer, 'sumMode' | 'exchange'>
export const setSumMode = bff<{ object: Named } & Counting & Based<Counting>>(code('refer.updateSumMode'))
/** Whoever records money in an event knows its workspace's categories by that. */
export const getBudgetTypes = bff<
  { _tenant: Named; content?: Named },
  { payTypes: BudgetType[]; incomeTypes: BudgetType[] }
>(code('budgetType.tree_all'))

export const queryFinanceDetails = query<Named, { finance: FinanceSummary; details: FinanceEntry[] }>(
  'kelbo.config.finance.tpl.getFinanceContentDetails',
)
export const queryFinanceParts = query<Named, { finance: { children: FinanceSummary[]; refers: FinanceRefer[] } }>(
  'kelbo.config.finance.tpl.getFinanceSubList',
)
