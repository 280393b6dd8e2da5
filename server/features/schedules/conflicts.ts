import type { Schedule } from '@/model/schedules'
import { DAY } from '../../days'

const MINUTE = 60_000

/**
 * When a date keeps its people busy. What takes days, or a day as a whole, gets in nobody's way; an hour over midnight does,
 * which is noon elsewhere. Of a date without an end, or without a beginning, nobody knows more than the moment.
 */
function busyTime({ startTime, endTime, scheduleContent = {} }: Schedule) {
  const { startDate, endDate, startTime: from = -1, endTime: to = -1 } = scheduleContent
  if (from < 0 && to < 0) return undefined
  const start = from < 0 ? Date.parse(endTime!) - MINUTE : Date.parse(startTime!)
  const end = to < 0 ? start : Date.parse(endTime!)
  const isOneDay = !startDate || !endDate || startDate === endDate || (from >= 0 && to >= 0 && end - start < DAY)
  return isOneDay ? { start, end: Math.max(end, start + MINUTE) } : undefined
}

export function inTheWay(one: Schedule, other: Schedule) {
  const [mine, theirs] = [busyTime(one), busyTime(other)]
  return !!mine && !!theirs && mine.start < theirs.end && theirs.start < mine.end
}

/**
 * Each date's conflict is the first other one, as they stand in the list, that gets in its way. A calendar may hold
 * thousands, so only those are compared that follow each other closely.
 */
export function markConflicts(schedules: Schedule[]) {
  const busy = schedules.flatMap((schedule, place) => {
    const time = busyTime(schedule)
    return time ? { schedule, place, ...time } : []
  })
  const first = new Map<Schedule, number>()
  const meet = (one: Schedule, place: number) => first.set(one, Math.min(first.get(one) ?? place, place))
  let open: typeof busy = []
  for (const one of busy.sort((one, two) => one.start - two.start)) {
    open = open.filter(({ end }) => end > one.start)
    for (const other of open) {
      if (other.schedule.idCode === one.schedule.idCode) continue
      meet(one.schedule, other.place)
      meet(other.schedule, one.place)
    }
    open.push(one)
  }
  for (const one of schedules) one.conflict = first.has(one) ? { idCode: schedules[first.get(one)!]!.idCode } : {}
  return schedules
}
