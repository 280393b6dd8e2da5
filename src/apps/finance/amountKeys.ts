/** Long enough for any budget, and still exact as a number. */
const LONGEST = 12

/** An amount as it stands after a key: digits, one point, two decimal places. */
export function typedAmount(text: string, key: string): string {
  if (key === 'delete') return text.slice(0, -1)
  const next = key === '.' && !text ? '0.' : (text === '0' && key !== '.' ? '' : text) + key
  return new RegExp(`^\\d{1,${LONGEST}}(\\.\\d{0,2})?$`).test(next) ? next : text
}
