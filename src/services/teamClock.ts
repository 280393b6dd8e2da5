import dayjs from 'dayjs'
import type { ScheduleDays } from '@/model/scheduleDays'
import type { Repeating } from '@/model/schedules'
import { DAY, dayOf, daysOfSpan, spanOfDays, startOfDay, weekdaysLater } from '@/model/teamDays'

const MINUTE = 60_000

type Moment = [date: string, minutes: number]
type Days = ScheduleDays & Repeating

/** A month may hold thousands of dates, for which dayjs takes too long. */
const daysFrom = (first: string, last: string) => (Date.parse(last) - Date.parse(first)) / DAY
const later = (date: string, days: number) =>
  days ? new Date(Date.parse(date) + days * DAY).toISOString().slice(0, 10) : date
const twoDigits = (part: number) => String(part).padStart(2, '0')

/**
 * Both ends by another clock. A day as a whole has the same date everywhere. Where one end alone has a time, the other one
 * stays as many days away from it, and so do the weekdays on which it repeats.
 */
const byClock =
  (move: (...moment: Moment) => Moment) =>
  <Moved extends Days>(days: Moved): Moved => {
    const { startDate, startTime, endDate, endTime } = days
    const [from, to] = [startTime ?? -1, endTime ?? -1]
    const start = startDate && from >= 0 ? move(startDate, from) : undefined
    const end = endDate && to >= 0 ? move(endDate, to) : undefined
    const startTurn = start && daysFrom(startDate!, start[0])
    const endTurn = end && daysFrom(endDate!, end[0])
    const turn = startTurn ?? endTurn ?? 0
    const repeats = days.repeatUnit === 2 && turn && days.repeatDayList
    return {
      ...days,
      startDate: start?.[0] ?? (startDate && later(startDate, turn)),
      startTime: start?.[1] ?? -1,
      endDate: end?.[0] ?? (endDate && later(endDate, turn)),
      endTime: end?.[1] ?? -1,
      ...(repeats && { repeatDayList: weekdaysLater(repeats, turn) }),
    }
  }

/** As the device's clock shows what the server sent. */
export const byOwnClock = byClock((date, minutes) => {
  const time = new Date(startOfDay(date) + minutes * MINUTE)
  const day = [time.getFullYear(), twoDigits(time.getMonth() + 1), twoDigits(time.getDate())].join('-')
  return [day, time.getHours() * 60 + time.getMinutes()]
})

/** A day and its minutes on the device's clock, which may skip or repeat an hour before them. */
export const ownTime = (date: string, minutes: number) =>
  dayjs(date)
    .hour(Math.floor(minutes / 60))
    .minute(minutes % 60)

/** As the server takes what was chosen on the device. */
export const byTeamClock = byClock((date, minutes) => {
  const time = ownTime(date, minutes).valueOf()
  return [dayOf(time), Math.round((time - startOfDay(dayOf(time))) / MINUTE)]
})

export interface Times {
  startTime?: string | null
  endTime?: string | null
}
const numbered = (time?: string | null) => (time ? Date.parse(time) : undefined)
const written = (time?: number) => (time === undefined ? null : new Date(time).toISOString())

/** The same for what the server sends, and takes, as moments. */
export const ownDaysOf = ({ startTime, endTime }: Times) =>
  byOwnClock(daysOfSpan({ start: numbered(startTime), end: numbered(endTime) }))
export function timesOfOwn(days: ScheduleDays) {
  const { start, end } = spanOfDays(byTeamClock(days))
  return { startTime: written(start), endTime: written(end) }
}

/** When something begins and ends for whoever has the device: with its own days, where it takes whole ones. */
export function ownMoments(times: Times) {
  const { startDate, startTime, endDate, endTime } = ownDaysOf(times)
  const start = startTime < 0 ? dayjs(startDate) : dayjs(times.startTime)
  const end = endTime < 0 ? dayjs(endDate).endOf('day') : dayjs(times.endTime)
  return { start: startDate ? start : undefined, end: endDate ? end : undefined }
}

/** Whether the device's days begin when the team's do. */
export const isTeamClock = (day: string) => dayjs(day).valueOf() === startOfDay(day)
