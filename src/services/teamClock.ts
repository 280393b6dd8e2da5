import dayjs, { type Dayjs } from 'dayjs'
import type { ScheduleDays } from '@/model/scheduleDays'

/** The server writes days and minutes by the team's clock, which is China's and the same all year. */
const TEAM_HOURS = 8
const DAY = 'YYYY-MM-DD'
const MINUTE = 60_000

type Moment = [date: string, minutes: number]

/** Both ends by another clock. A day as a whole has the same date everywhere. */
const byClock =
  (move: (...moment: Moment) => Moment) =>
  <Days extends ScheduleDays>(days: Days): Days => {
    const { startDate, startTime = -1, endDate, endTime = -1 } = days
    const start = startDate && startTime >= 0 ? move(startDate, startTime) : [startDate, startTime]
    const end = endDate && endTime >= 0 ? move(endDate, endTime) : [endDate, endTime]
    return { ...days, startDate: start[0], startTime: start[1], endDate: end[0], endTime: end[1] }
  }

const minutesOf = (time: Dayjs) => time.hour() * 60 + time.minute()

/** As the device's clock shows what the server sent. */
export const byOwnClock = byClock((date, minutes) => {
  const time = dayjs(Date.parse(`${date}T00:00:00Z`) + (minutes - TEAM_HOURS * 60) * MINUTE)
  return [time.format(DAY), minutesOf(time)]
})

/** As the server takes what was chosen on the device. */
export const byTeamClock = byClock((date, minutes) => {
  const own = dayjs(date)
    .hour(Math.floor(minutes / 60))
    .minute(minutes % 60)
  const team = new Date(own.valueOf() + TEAM_HOURS * 60 * MINUTE)
  return [team.toISOString().slice(0, 10), team.getUTCHours() * 60 + team.getUTCMinutes()]
})

const byTeam = (time: string) => new Date(Date.parse(time) + TEAM_HOURS * 60 * MINUTE).toISOString()

interface Span {
  startTime?: string | null
  endTime?: string | null
}

/** The first and the last day of what takes whole days; nothing for whatever has a time. */
export function wholeDaysOf({ startTime, endTime }: Span): [first: string, last: string] | undefined {
  if (!startTime || !endTime) return undefined
  const [first, last] = [byTeam(startTime), byTeam(endTime)]
  return first.endsWith('T00:00:00.000Z') && last.endsWith('T23:59:59.999Z')
    ? [first.slice(0, 10), last.slice(0, 10)]
    : undefined
}

export function asWholeDays(first: string, last: string) {
  const at = (moment: string) => new Date(Date.parse(moment) - TEAM_HOURS * 60 * MINUTE).toISOString()
  return { startTime: at(`${first}T00:00:00Z`), endTime: at(`${last}T23:59:59.999Z`) }
}
