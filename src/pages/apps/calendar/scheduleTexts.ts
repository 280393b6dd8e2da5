/*
 * Turns the dates and minutes of a schedule into the texts shown for its two ends and its length
 * in days.
 */
import dayjs from 'dayjs'
import type { ScheduleContent } from '@/model/schedules'

const day = (date?: string) => (date ? dayjs(date).format('M月D日') : '')
/**
 * Minutes count from midnight: 545 gives 09:05 and 0 gives 00:00, while a missing time gives an
 * empty text.
 */
const clock = (minutes = -1) =>
  minutes < 0 ? '' : [Math.floor(minutes / 60), minutes % 60].map(part => String(part).padStart(2, '0')).join(':')

export interface ShownEnd {
  year: string
  day: string
  time: string
}

/** Both ends of a schedule. The years show unless both are this one. */
export function shownEnds(content: ScheduleContent): { start: ShownEnd; end: ShownEnd; length: string } {
  const { startDate, endDate, startTime, endTime } = content
  const thisYear = String(dayjs().year())
  const years = [startDate, endDate].flatMap(date => date?.slice(0, 4) ?? []).filter(Boolean)
  // One foreign year is enough to show both, as for a schedule that runs over New Year.
  const showsYear = years.some(year => year !== thisYear)
  const year = (date?: string) => (showsYear && date ? `${date.slice(0, 4)}年` : '')
  // Both end days count, so the 1st to the 3rd is 3 days. An end before the start leaves the
  // length empty.
  const days = startDate && endDate ? dayjs(endDate).diff(startDate, 'day') + 1 : 0
  return {
    start: { year: year(startDate), day: day(startDate) || '开始', time: clock(startTime) },
    end: { year: year(endDate), day: day(endDate) || '结束', time: clock(endTime) },
    length: days > 0 ? `${days}天` : '',
  }
}
