import dayjs from 'dayjs'
import { clockText } from '@/model/scheduleDays'
import type { Schedule } from '@/model/schedules'
import { byOwnClock, ownMoments } from '@/services/teamClock'
import type { ScheduleEntry } from './dayGroups'

/** Schedules on one day's line of times. A long one shows only the end that stands on this day. */
export const timeLine = (schedules: Schedule[], day: string): ScheduleEntry[] =>
  schedules.map(event => {
    const { startTime, endTime, scheduleContent = {} } = event
    const at = byOwnClock(scheduleContent)
    const { start, end } = ownMoments(event)
    return {
      event,
      startTime,
      endTime,
      showTime: at.startDate === day ? clockText(at.startTime) : '',
      showEndTime: at.endDate === day ? clockText(at.endTime) : '',
      next: !!(end ?? start)?.isAfter(dayjs()),
    }
  })
