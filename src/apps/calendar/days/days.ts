import dayjs, { type Dayjs } from 'dayjs'

/** "2026-12-22" */
export const dateOf = (day: Dayjs) => day.format('YYYY-MM-DD')
/** Weeks begin on Sunday. */
export const weekStart = (day: string) => dayjs(day).startOf('week')

export const weekOf = (day: string) => Array.from({ length: 7 }, (_, n) => dateOf(weekStart(day).add(n, 'day')))

/** Whole weeks around a month. */
export function monthOf(day: string): string[] {
  const first = dayjs(day).startOf('month').startOf('week')
  const last = dayjs(day).endOf('month').endOf('week')
  return Array.from({ length: last.diff(first, 'day') + 1 }, (_, n) => dateOf(first.add(n, 'day')))
}

const lunarDays = [
  ...'一二三四五六七八九十'.split('').map(digit => `初${digit}`),
  ...'一二三四五六七八九'.split('').map(digit => `十${digit}`),
  '二十',
  ...'一二三四五六七八九'.split('').map(digit => `廿${digit}`),
  '三十',
]
const lunar = new Intl.DateTimeFormat('zh-Hans-u-ca-chinese', { month: 'long', day: 'numeric' })

/** The day's name in the lunar month; the first one bears the month's. */
export function lunarName(day: string): string {
  const parts = lunar.formatToParts(dayjs(day).toDate())
  const number = Number.parseInt(parts.find(({ type }) => type === 'day')?.value ?? '', 10)
  const name = lunarDays[number - 1] ?? ''
  return name === '初一' ? (parts.find(({ type }) => type === 'month')?.value ?? name) : name
}
