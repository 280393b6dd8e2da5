import { SSF } from '@e965/xlsx'
import { chineseDigits, chineseNumber } from '../numerals'

const [MONTH, DAY, DATE] = ['yyyy"年"m"月"', 'm"月"d"日"', 'yyyy"年"m"月"d"日"']
const [TIME, HALF] = ['h"时"mm"分"', '上午/下午h"时"mm"分"']
/** As ledgers write amounts, with their sign at the left. */
const ledger = (sign: string, digits: string) =>
  `_ ${sign}* ${digits}_ ;_ ${sign}* \\-${digits}_ ;_ ${sign}* "-"??_ ;_ @_ `
/** What the numbers of built-in formats mean in a Chinese office program. */
export const BUILT_IN: Record<number, string> = {
  ...{ 5: '"¥"#,##0;"¥"\\-#,##0', 6: '"¥"#,##0;[Red]"¥"\\-#,##0' },
  ...{ 7: '"¥"#,##0.00;"¥"\\-#,##0.00', 8: '"¥"#,##0.00;[Red]"¥"\\-#,##0.00' },
  ...{ 14: 'yyyy/m/d', 22: 'yyyy/m/d h:mm', 30: 'm/d/yy', 31: DATE, 32: TIME, 33: `${TIME}ss"秒"`, 34: HALF },
  ...{ 35: `${HALF}ss"秒"`, 47: 'mm:ss.0', 55: HALF, 56: `${HALF}ss"秒"` },
  ...Object.fromEntries([27, 36, 50, 52, 57].map(id => [id, MONTH])),
  ...Object.fromEntries([28, 29, 51, 53, 54, 58].map(id => [id, DAY])),
  ...{ 41: ledger('', '#,##0'), 42: ledger('"¥"', '#,##0') },
  ...{ 43: ledger('', '#,##0.00'), 44: ledger('"¥"', '#,##0.00') },
}

/** All fifteen digits that a sheet keeps; sums of parts show what computers can't write exactly. */
const kept = (value: number) => Number(value.toPrecision(15))
const general = (value: number) => String(kept(value)).replace('e', 'E')
/** Half a cent that computers can't write exactly is rounded as it stands in the sheet. */
const exact = (value: number) =>
  Number.isInteger(value) || Math.abs(value) >= 1e12 ? value : value * (1 + 2 * Number.EPSILON)
const weekday = (value: number) => '日一二三四五六'[(Math.floor(value) + 6) % 7]!

/** A point that is only a letter stands before the last digits: that's how offices write 12.3万. */
function pointed(value: number, places: number, thousands: number): string {
  const digits = String(Math.round(Math.abs(value) / 1000 ** thousands)).padStart(places + 1, '0')
  return `"${digits.slice(0, -places)}.${digits.slice(-places)}"`
}

/** Programs mark letters that stand for themselves, people who write a format forget it: yyyy.mm.dd, 0.00元. */
const marked = (format: string) =>
  format.replace(
    /("[^"]*"|\\.|_.|\[[^\]]*\]|上午\/下午)|\*.|\.(?=[ymdhs])|[^\0-\x7f]/giu,
    (letter: string, kept?: string) => kept ?? (letter.startsWith('*') ? '' : `\\${letter}`),
  )

/** Places that are only shown when they are needed, as in #,##0.##. */
const needed = (format: string, value: number) =>
  format.replace(/\.(0*)(#+)(%?)/g, (_, always: string, more: string, percent: string) => {
    const shown = Math.abs(kept(percent ? value * 100 : value)).toFixed(always.length + more.length)
    const [, part = ''] = shown.replace(/0+$/, '').split('.')
    const places = Math.max(always.length, part.length)
    return `${places ? `.${'0'.repeat(places)}` : '\\.'}${percent}`
  })

const isSpan = (format: string) => /\[(h+|m+|s+)\]/i.test(format)
/** Days between the beginnings of the two calendars that sheets count in. */
const LATER = 1462

/** A number as its cell shows it. Sheets of some programs count their days from 1904. */
export function formatted(given: number, format = 'General', isFrom1904 = false): string {
  if (!format || format === 'General') return general(given)
  const [, words] = /\[DBNum([12])\]/i.exec(format) ?? []
  const said = marked(
    format
      .replace(/G\/通用格式/g, 'General')
      .replace(/\[DBNum\d\]/gi, '')
      .replace(/\[\$-F800\][^;]*/i, DATE)
      .replace(/\[\$-F400\][^;]*/i, 'h:mm:ss')
      .replace(/\[\$-[^\]]*\]/g, '')
      // a sign of its own, as in 0!.0,"万"
      .replace(/!(.)/g, '\\$1'),
  )
  const isDate = SSF.is_date(said)
  const value = isFrom1904 && isDate && !isSpan(said) ? given + LATER : given
  const plain = said
    .replace(/[#,]*0\\\.(0+)(,*)/, (_, places: string, thousands: string) =>
      pointed(value, places.length, thousands.length),
    )
    .replace(format.includes('[$-804]') ? /aaaa|dddd/gi : /aaaa/gi, `"星期${weekday(value)}"`)
    .replace(/aaa/gi, `"${weekday(value)}"`)
    .replace(/General/i, `"${general(value)}"`)
  try {
    const text = SSF.format(isDate ? plain : needed(plain, value), exact(kept(value))).trim()
    if (!words) return text
    const isFormal = words === '2'
    const digits = isFormal ? '零壹贰叁肆伍陆柒捌玖' : undefined
    return text.replace(/\d+(\.\d+)?/g, (number: string) => {
      const [whole = '', part] = number.split('.')
      if (isDate && whole.length === 4) return chineseDigits(whole, digits)
      return chineseNumber(Number(whole), isFormal) + (part ? `.${chineseDigits(part, digits)}` : '')
    })
  } catch {
    return general(given)
  }
}

/** A text with what its format writes around it, or hides. */
export const formattedText = (text: string, format = '') =>
  /"[^"]+" *@|@ *"|^;;;$/.test(format) ? SSF.format(marked(format), text) : text

/** Some formats tell what is below zero by its colour alone. */
export const isRed = (value: number, format = '') => value < 0 && /^[^;]*;\[(red|红色)\]/i.test(format)
