import type { ScheduleDays } from '@/model/scheduleDays'
import type { ScheduleContent } from '@/model/schedules'

const MINUTE = 60_000

/** Milliseconds from start to end; whole days when only one of them has a time. */
function lengthOf({ startDate, endDate, startTime = -1, endTime = -1 }: ScheduleDays): number {
  if (!startDate || !endDate) return 0
  const days = Date.parse(endDate) - Date.parse(startDate)
  return startTime < 0 || endTime < 0 ? days : days + (endTime - startTime) * MINUTE
}

/** What changes when one end of a schedule is set. An end that passes the other takes it along. */
export function moveEnd(
  content: ScheduleDays,
  end: 'start' | 'end',
  { date, time }: { date: string; time: number },
): Partial<ScheduleContent> {
  const moved = { [`${end}Date`]: date, [`${end}Time`]: time, [`${end}DateInputed`]: true }
  if (lengthOf({ ...content, ...moved }) >= 0) return moved

  const { startTime = -1, endTime = -1 } = content
  const isTimed = [startTime, endTime, time].every(minutes => minutes >= 0)
  const length = lengthOf(isTimed ? content : { ...content, startTime: -1 })
  const from = Date.parse(date) + (isTimed ? time * MINUTE : 0)
  const other = new Date(from + (end === 'start' ? length : -length))
  const name = end === 'start' ? 'end' : 'start'
  return {
    ...moved,
    [`${name}Date`]: other.toISOString().slice(0, 10),
    [`${name}Time`]: isTimed ? other.getUTCHours() * 60 + other.getUTCMinutes() : -1,
  }
}
