import dayjs, { type ConfigType } from 'dayjs'
import customParseFormat from 'dayjs/plugin/customParseFormat'
import { today } from '@/kit/today'

dayjs.extend(customParseFormat)

/** The app's patterns write day and year in small letters. */
const toDayjs = (pattern: string) => pattern.replace(/y/g, 'Y').replace(/d/g, 'D')

/**
 * The short text of a time in lists and cards, drawn anew when a day begins.
 *
 * |                    | today | yesterday  | this year    | before           |
 * | relative           | 14:05 | 昨天       | 12月5日       | 2025-12-05       |
 * | relative and clock | 14:05 | 昨天 14:05 | 12月5日 14:05 | 2025-12-05 14:05 |
 * | neither            | 2026-12-05 14:05 always                            |
 */
export function standShowTime(time: ConfigType, clock = false, relative = false): string {
  const then = dayjs(time)
  if (!time || !then.isValid()) return ''
  if (!relative) return then.format('YYYY-MM-DD HH:mm')
  // read, so that what stays open over midnight changes then
  void today.value
  const now = dayjs()
  if (then.isSame(now, 'day')) return then.format('HH:mm')
  const day = then.isSame(now.subtract(1, 'day'), 'day')
    ? '昨天'
    : then.format(then.isSame(now, 'year') ? 'M月D日' : 'YYYY-MM-DD')
  return clock ? `${day} ${then.format('HH:mm')}` : day
}

export const timeHelpers = {
  dayjs,
  standShowTime,
  toLocalDateTimeFromStr: (text: string) => dayjs(text),
  formatDatetime: (pattern: string, date: ConfigType) => dayjs(date).format(toDayjs(pattern)),
  /** Without a pattern the text is one of the server's: ISO 8601 in UTC. */
  parseDate: (text: string, pattern?: string) => (pattern ? dayjs(text, toDayjs(pattern)) : dayjs(text)).toDate(),
}
