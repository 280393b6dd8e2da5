import { signsOf } from '@/model/signs'

const COLOURS = ['#4A86C5', '#2F958C', '#5D9656', '#B9802C', '#CC6F57', '#B8628A', '#7D6BBD', '#5F7A94']

/** Everyone keeps one colour, on every device. */
export function colourOf(id: string): string {
  let hash = 0
  for (const char of id) hash = (hash * 31 + char.codePointAt(0)!) >>> 0
  return COLOURS[hash % COLOURS.length]!
}

const isChinese = (text: string) => /\p{Script=Han}/u.test(text)

/**
 * The lines of a letter avatar. A person is known by the given name: 李晓明 is 晓明. A group shows up to four characters,
 * a family name above: 陈 / 思远, 秋季 / 新品. Others show their initials.
 */
export function lettersOf(name: string, isGroup = false): string[] {
  // 李晓明（设计部）: what stands in brackets isn't the name
  const text = (/^[^（(【[]+/.exec(name.trim())?.[0] ?? name).trim()
  if (!isChinese(text)) {
    const words = text.split(/\s+/)
    const letters = words.length > 1 ? words.slice(0, 2).map(word => signsOf(word)[0]) : signsOf(text).slice(0, 1)
    return [letters.join('').toUpperCase()]
  }
  const chars = [...text.replace(/[^\p{L}\p{N}]/gu, '')]
  if (!isGroup || chars.length < 3) return [chars.slice(-2).join('')]
  const upper = chars.length === 3 ? 1 : 2
  return [chars.slice(0, upper).join(''), chars.slice(upper, upper + 2).join('')]
}
