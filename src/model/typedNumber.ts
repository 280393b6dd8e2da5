import { halfWidth } from '@/model/signs'

/** Beyond this, cents are no longer exact. */
const MOST = 1e12

/** A number as people type it, also with its digits in groups: 1,950.50. Nothing counts as 0, anything else as none. */
export function typedNumber(text: string | number): number | undefined {
  const typed = halfWidth(String(text)).trim()
  if (!typed) return 0
  const isNumber = /^-?(\d+|\d{1,3}(,\d{3})+)?(\.\d*)?$/.test(typed) && /\d/.test(typed)
  const number = Number(typed.replaceAll(',', ''))
  return isNumber && Math.abs(number) < MOST ? number : undefined
}
