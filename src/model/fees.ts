import type { Based } from './based'
import { bff } from './codes'
import { moneyText } from './money'

/** One amount of money. */
export interface FeeContent {
  idCode: string
  total?: number
  unit?: string
  /** decimal places */
  precision?: number
  remark?: string
  /** in a template: its unit and default amount are set, not the amount itself */
  setting?: boolean
  readonly?: boolean
}

export const getFee = bff<Partial<FeeContent>, FeeContent>('kelbo.config.finance.bff.content.feeContent.get')
export const setFee = bff<FeeContent & Based<FeeContent>>('kelbo.config.finance.bff.content.feeContent.set')

const MAX_PRECISION = 100
export const isPrecision = (places: number) => Number.isInteger(places) && places >= 0 && places <= MAX_PRECISION

/** The amount with its unit as one text. */
export const feeText = ({ total, unit, precision }: { total: number; unit: string; precision: number }) =>
  (total ? moneyText(total, precision) : '0') + unit
