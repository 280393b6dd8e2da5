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
