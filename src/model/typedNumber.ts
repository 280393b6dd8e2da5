import { halfWidth } from '@/model/signs'

/** Beyond this, cents are no longer exact. */
const MOST = 1e12

/**
 * The digits of a number as people type it, also in groups or in full width: １,950.50 is 1950.50. Empty for nothing, and
 * undefined for anything else.
 */
export function typedDigits(text: string | number): string | undefined {
  const typed = halfWidth(String(text)).trim()
  const isNumber = /^-?(\d+|\d{1,3}(,\d{3})+)?(\.\d*)?$/.test(typed) && /\d/.test(typed)
  return isNumber || !typed ? typed.replaceAll(',', '') : undefined
}

/** The number in a field; nothing counts as 0. */
export function typedNumber(text: string | number): number | undefined {
  const number = Number(typedDigits(text) ?? NaN)
  return Math.abs(number) < MOST ? number : undefined
}
