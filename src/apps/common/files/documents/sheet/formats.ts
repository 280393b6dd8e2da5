import { SSF } from '@e965/xlsx'
import { chineseDigits, chineseNumber } from '../numerals'

/** What the numbers of built-in formats mean in a Chinese office program. */
const [MONTH, DAY, DATE] = ['yyyy"年"m"月"', 'm"月"d"日"', 'yyyy"年"m"月"d"日"']
const [TIME, HALF] = ['h"时"mm"分"', '上午/下午h"时"mm"分"']
const BUILT_IN: Record<number, string> = {
  ...{ 14: 'yyyy/m/d', 22: 'yyyy/m/d h:mm', 30: 'm/d/yy', 31: DATE, 32: TIME, 33: `${TIME}ss"秒"`, 34: HALF },
  ...{ 35: `${HALF}ss"秒"`, 55: HALF, 56: `${HALF}ss"秒"` },
  ...Object.fromEntries([27, 36, 50, 52, 57].map(id => [id, MONTH])),
  ...Object.fromEntries([28, 29, 51, 53, 54, 58].map(id => [id, DAY])),
}

/** All fifteen digits that a sheet keeps; sums of parts show what computers can't write exactly. */
const general = (value: number) => String(Number(value.toPrecision(15)))
/** Half a cent that computers can't write exactly is rounded as it stands in the sheet. */
const exact = (value: number) => (Math.abs(value) < 1e12 ? value * (1 + 2 * Number.EPSILON) : value)
const weekday = (value: number) => '日一二三四五六'[(Math.floor(value) + 6) % 7]!

/** A point that is only a letter stands before the last digits: that's how offices write 12.3万. */
function pointed(value: number, places: number, thousands: number): string {
  const digits = String(Math.round(Math.abs(value) / 1000 ** thousands)).padStart(places + 1, '0')
  return `"${digits.slice(0, -places)}.${digits.slice(-places)}"`
}

/** A number as its cell shows it. */
export function formatted(value: number, format: string | number): string {
  const given = typeof format === 'number' ? (BUILT_IN[format] ?? format) : format
  if (!given || given === 'General') return general(value)
  if (typeof given === 'number') return SSF.format(given, value).trim()
  const [, words] = /\[DBNum([12])\]/i.exec(given) ?? []
  const plain = given
    .replace(/\[DBNum\d\]/gi, '')
    .replace(/\[\$-F800\][^;]*/i, DATE)
    .replace(/\[\$-F400\][^;]*/i, 'h:mm:ss')
    .replace(/\[\$-[\dA-F]*\]/gi, '')
    // a sign of its own, as in 0!.0,"万"
    .replace(/!(.)/g, '\\$1')
    .replace(/[#,]*0\\\.(0+)(,*)/, (_, places: string, thousands: string) =>
      pointed(value, places.length, thousands.length),
    )
    .replace(given.includes('[$-804]') ? /aaaa|dddd/g : /aaaa/g, `"星期${weekday(value)}"`)
    .replace(/aaa/g, `"${weekday(value)}"`)
  try {
    const text = SSF.format(plain.replace(/General/i, `"${general(value)}"`), exact(value)).trim()
    if (!words) return text
    return text.replace(/\d+(\.\d+)?/g, (number: string) => {
      const [whole = '', part] = number.split('.')
      const formal = words === '2'
      const digits = formal ? '零壹贰叁肆伍陆柒捌玖' : undefined
      return chineseNumber(Number(whole), formal) + (part ? `.${chineseDigits(part, digits)}` : '')
    })
  } catch {
    return general(value)
  }
}
