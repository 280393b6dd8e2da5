import dayjs from 'dayjs'
import { clockText, type ScheduleDays } from '@/model/scheduleDays'
import { lengthLabel } from './scheduleForm'

const A_DAY = 24 * 60
/** A date of some hours says how many, a longer one its days. */
function lengthText({ startDate, endDate, startTime = -1, endTime = -1 }: ScheduleDays): string {
  if (!startDate || !endDate) return ''
  const days = dayjs(endDate).diff(startDate, 'day')
  const minutes = days * A_DAY + endTime - startTime
  if (startTime < 0 || endTime < 0 || minutes >= A_DAY) return days < 0 ? '' : `${days + 1}天`
  return minutes > 0 ? lengthLabel(minutes) : ''
}

const day = (date?: string) => (date ? dayjs(date).format('M月D日') : '')

interface ShownEnd {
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
  return {
    start: { year: year(startDate), day: day(startDate) || '开始', time: clockText(startTime) },
    end: { year: year(endDate), day: day(endDate) || '结束', time: clockText(endTime) },
    length: lengthText(content),
  }
}
