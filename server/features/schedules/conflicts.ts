import type { Schedule } from '@/model/schedules'

const MINUTE = 60_000

/**
 * When a date keeps its people busy. What takes days, or a day as a whole, gets in nobody's way. Of one without an end,
 * or without a beginning, nobody knows more than the moment.
 */
function busyTime({ startTime, endTime, scheduleContent = {} }: Schedule) {
  const { startDate, endDate, startTime: from = -1, endTime: to = -1 } = scheduleContent
  if ((startDate && endDate && startDate !== endDate) || (from < 0 && to < 0)) return undefined
  const start = from < 0 ? Date.parse(endTime!) - MINUTE : Date.parse(startTime!)
  const end = to < 0 ? start : Date.parse(endTime!)
  return { start, end: Math.max(end, start + MINUTE) }
}

export function inTheWay(one: Schedule, other: Schedule) {
  const [mine, theirs] = [busyTime(one), busyTime(other)]
  return !!mine && !!theirs && mine.start < theirs.end && theirs.start < mine.end
}

export function markConflicts(schedules: Schedule[]) {
  for (const one of schedules) {
    const other = schedules.find(each => each.idCode !== one.idCode && inTheWay(one, each))
    one.conflict = other ? { idCode: other.idCode } : {}
  }
  return schedules
}
