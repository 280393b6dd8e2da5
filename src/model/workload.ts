import type { Based } from './based'
import { bff } from './codes'
import type { UserRecord } from './objects'

export const WORKLOAD = 'kelbo.amount.content.Workload'
export const WORKLOAD_REPORT = 'kelbo.amount.content.WorkloadDetail'

/** What somebody says to have done. */
export interface WorkloadDetail {
  /** made on the phone, for one that isn't saved yet */
  id?: string
  idCode: string
  owner: { idCode: string }
  unit?: string
  /** empty while nothing is typed */
  amount: number | ''
  createTime?: string
  creator?: UserRecord
}

export interface Workload {
  idCode: string
  /** 0: no total is set */
  amount?: number
  currAmount?: number
  /** percent with one decimal; may pass 100 */
  progress?: number
  unit?: string
  remark?: string
  details?: WorkloadDetail[]
}

type Reported = { object: WorkloadDetail; workload: Workload }

export const getWorkload = bff<Partial<Workload>, Workload>('kelbo.config.amount.bff.content.workload.get')
/** Setting the completed sum deletes the reports. */
export const setWorkload = bff<Workload & Based<Workload>>('kelbo.config.amount.bff.content.workload.set')
export const addWorkloadDetail = bff<WorkloadDetail, Reported>('kelbo.config.amount.bff.content.workload.addDetail')
export const setWorkloadDetail = bff<WorkloadDetail & Based<{ amount: number }>, Reported>(
  'kelbo.config.amount.bff.content.workload.setDetail',
)
export const delWorkloadDetail = bff<void, Pick<Reported, 'workload'>>(
  'kelbo.config.amount.bff.content.workload.delDetail',
)

/** The total as one text. */
export const totalText = (amount: number, unit: string) => (amount ? `${amount}${unit}` : '')
/** 3 × 1.1 is 3.3, and not a little more. Quantities such as 1.125 t stay as they are. */
export const sumOf = (amounts: number[]) => Math.round(amounts.reduce((all, one) => all + one, 0) * 1e6) / 1e6
/** Percent of the total with one decimal. */
export const progressOf = (done: number, total: number) => (total ? Math.round((done / total) * 1000) / 10 : 0)
