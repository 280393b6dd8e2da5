import { typedDigits } from '@/model/typedNumber'

/** Long enough for any budget, and still exact as a number. */
const LONGEST = 12

/** An amount as it stands after a key: digits, one point, two decimal places. */
export function typedAmount(text: string, key: string): string {
  if (key === 'delete') return text.slice(0, -1)
  const next = key === '.' && !text ? '0.' : (text === '0' && key !== '.' ? '' : text) + key
  return new RegExp(`^\\d{1,${LONGEST}}(\\.\\d{0,2})?$`).test(next) ? next : text
}

/** An amount that was copied from a sheet or an invoice; nothing for what the keys couldn't type. */
export function pastedAmount(text: string): string | undefined {
  const digits = typedDigits(text.trim().replace(/^[¥￥]|元$/g, ''))
  const amount = [...(digits ?? '')].reduce(typedAmount, '')
  return amount && Number(amount) === Number(digits) ? amount : undefined
}
