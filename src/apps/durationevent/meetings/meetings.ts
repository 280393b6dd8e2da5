import { today } from '@/kit/today'
import type { DEvent } from '@/model/events'
import type { MeetingItem } from '@/model/meetings'
import { isClass } from '@/model/objects'
import { ScheduleClass } from '@/model/schedules'
import { byOwnClock } from '@/services/teamClock'

/** The next one first; those that nobody has set a time for stand last. */
export const byStart = (one: MeetingItem, two: MeetingItem) => {
  const [first, second] = [one.event?.startTime, two.event?.startTime]
  if (!first || !second) return Number(!first) - Number(!second)
  return first < second ? -1 : Number(first > second)
}

/** Its last day has passed. */
export function isOver({ event }: MeetingItem, day = today.value) {
  const { startDate, endDate } = byOwnClock(event?.scheduleContent ?? {})
  return !!startDate && (endDate || startDate) < day
}

/** How many take part. A meeting of its creator alone has yet to be made known. */
export function attendanceText({ auxes }: Pick<DEvent, 'auxes'> = {}) {
  if (!auxes) return ''
  if (auxes.length === 1) return '待发送'
  return `参加人数：${auxes.filter(aux => isClass(aux, ScheduleClass.Schedule)).length}/${auxes.length}`
}
