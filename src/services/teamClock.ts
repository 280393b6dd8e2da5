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
