const PLAIN = { digits: '零一二三四五六七八九', units: ['', '十', '百', '千'] }
/** As amounts are written on cheques. */
const FORMAL = { digits: '零壹贰叁肆伍陆柒捌玖', units: ['', '拾', '佰', '仟'] }
const MYRIADS = ['', '万', '亿', '万亿']

/** 1205 as 一千二百零五, and in the formal way as 壹仟贰佰零伍. */
export function chineseNumber(value: number, formal = false): string {
  const { digits, units } = formal ? FORMAL : PLAIN
  if (!Number.isSafeInteger(value) || value < 0 || value >= 1e16) return String(value)
  let said = ''
  let skipped = false
  const all = [...String(value)]
  for (const [at, digit] of all.entries()) {
    const left = all.length - 1 - at
    if (digit === '0') skipped = true
    else {
      said += (skipped && said ? digits[0]! : '') + digits[Number(digit)]! + units[left % 4]!
      skipped = false
    }
    if (left % 4 === 0 && Number(all.slice(Math.max(0, at - 3), at + 1).join(''))) said += MYRIADS[left / 4]
  }
  if (!said) return digits[0]!
  return formal ? said : said.replace(/^一十/, '十')
}

/** Each digit for itself: 2026 as 二〇二六. */
export const chineseDigits = (value: string, digits = '〇一二三四五六七八九') =>
  value.replace(/\d/g, digit => digits[Number(digit)]!)
