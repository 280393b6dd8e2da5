import dayjs from 'dayjs'
import { clockText, type ScheduleDays } from '@/model/scheduleDays'

const day = (date?: string) => (date ? dayjs(date).format('M月D日') : '')

export interface ShownEnd {
  year: string
  day: string
  time: string
}

/** Both ends of a schedule. The years show unless both are this one. */
export function shownEnds(content: ScheduleDays): { start: ShownEnd; end: ShownEnd; length: string } {
  const { startDate, endDate, startTime, endTime } = content
  const thisYear = String(dayjs().year())
  const years = [startDate, endDate].flatMap(date => date?.slice(0, 4) ?? []).filter(Boolean)
  const showsYear = years.some(year => year !== thisYear)
  const year = (date?: string) => (showsYear && date ? `${date.slice(0, 4)}年` : '')
  const days = startDate && endDate ? dayjs(endDate).diff(startDate, 'day') + 1 : 0
  return {
    start: { year: year(startDate), day: day(startDate) || '开始', time: clockText(startTime) },
    end: { year: year(endDate), day: day(endDate) || '结束', time: clockText(endTime) },
    length: days > 0 ? `${days}天` : '',
  }
}
