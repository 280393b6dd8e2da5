import dayjs, { type Dayjs } from 'dayjs'
import { ownTime } from '@/services/teamClock'

export interface TimeSection {
  idCode: string
  startTime?: string | null
  endTime?: string | null
}

/** Without an end of its own a span lasts an hour. */
const HOUR = 60

const onDay = (day: Dayjs, clock: Dayjs) => day.hour(clock.hour()).minute(clock.minute()).second(0).millisecond(0)
/** That clock on the day of a moment. */
export const at = (day: Dayjs, minutes: number) => ownTime(day.format('YYYY-MM-DD'), minutes)

/** The next whole hour, where nothing is set yet. */
export const startOf = ({ startTime }: TimeSection) =>
  startTime ? dayjs(startTime) : dayjs().add(1, 'hour').startOf('hour')

type Span = Pick<TimeSection, 'startTime' | 'endTime'>

/**
 * Another day or time begins the span. An end that was never chosen follows by an hour; a chosen one keeps its clock, also
 * when a colleague has chosen it meanwhile.
 */
export function withStart({ startTime, endTime }: TimeSection, start: Dayjs, followsStart: boolean): Span {
  const isHour = dayjs(endTime).diff(startTime, 'minute') === HOUR
  const end = !endTime || (followsStart && isHour) ? start.add(HOUR, 'minute') : onDay(start, dayjs(endTime))
  return { startTime: start.toISOString(), endTime: end.toISOString() }
}

export const withDay = (section: TimeSection, date: string, minutes: number, followsStart: boolean) =>
  withStart(section, at(dayjs(date), minutes < 0 ? startOf(section).hour() * HOUR : minutes), followsStart)

export const withEnd = (section: TimeSection, minutes: number): Span => ({
  startTime: section.startTime,
  endTime: at(startOf(section), minutes).toISOString(),
})

/** From the span's beginning to the reminder; negative before it. */
export const intervalTo = ({ startTime, endTime }: TimeSection, reminder?: Dayjs) =>
  reminder ? reminder.valueOf() - dayjs(startTime ?? endTime).valueOf() : 0
