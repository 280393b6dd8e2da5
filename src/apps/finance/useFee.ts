import { useTyped } from '@/components/useTyped'
import { toast } from '@/kit/voices'
import { feeText, isPrecision, setFee, type FeeContent } from '@/model/fees'
import { typedNumber } from '@/model/typedNumber'
import type { useContentCard } from '@/event/useContentCard'
import { $utils } from '@/services'

type Card = Pick<ReturnType<typeof useContentCard>, 'save' | 'loadData'>
const RELOAD_MS = 1000
const DEFAULTS = { total: 0, unit: '元', precision: 2 }

export const feeOf = ({ total, unit, precision }: FeeContent) => ({
  total: Number(total) || 0,
  unit: unit ?? DEFAULTS.unit,
  precision: isPrecision(precision ?? NaN) ? precision! : DEFAULTS.precision,
})
const textsOf = ({ total, unit, precision }: ReturnType<typeof feeOf>) => ({
  total: total ? String(total) : '',
  unit,
  precision: String(precision),
})

/** A fee as it is typed. Each field is saved when it is left with another value. */
export function useFee(stored: () => FeeContent, { save, loadData }: Card) {
  const typed = useTyped(() => textsOf(feeOf(stored())))

  /** False while there is something left to put right. */
  async function end(): Promise<boolean> {
    const { unit, precision } = typed.value
    const total = typedNumber(typed.value.total)
    const fee = { total: total ?? NaN, unit, precision: (precision ? typedNumber(precision) : undefined) ?? NaN }
    if (total === undefined || !isPrecision(fee.precision)) {
      toast(total === undefined ? '请输入正确的金额' : '小数位数不正确')
      return false
    }
    typed.value = textsOf(fee)
    const before = feeOf(stored())
    if (fee.total === before.total && fee.unit === before.unit && fee.precision === before.precision) return true
    const vars = { idCode: stored().idCode, ...fee, remark: feeText(fee) }
    const work = () =>
      $utils.uiService.executeBffAction(setFee, { object: { ...stored(), ...vars }, vars: { ...vars, _base: before } })
    if (!(await save('正在保存...', work))) return false
    Object.assign(stored(), vars)
    setTimeout(() => loadData(true), RELOAD_MS)
    return true
  }

  const isUnsaved = () => JSON.stringify(typed.value) !== JSON.stringify(textsOf(feeOf(stored())))

  return { typed, end, isUnsaved }
}
