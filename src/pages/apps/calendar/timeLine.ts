import dayjs, { type ConfigType } from 'dayjs'
import type { Schedule } from '@/model/schedules'
import type { ScheduleEntry } from './dayGroups'

/** A schedule on one day's line of times. A long one shows only the end that stands on this day. */
export function timeLineEntry(event: Schedule, day: ConfigType): ScheduleEntry {
  const { startTime, endTime } = event
  const clock = (time?: string | null) => (time && dayjs(time).isSame(day, 'day') ? dayjs(time).format('HH:mm') : '')
  return {
    event,
    startTime,
    endTime,
    showTime: clock(startTime),
    showEndTime: clock(endTime),
    next: dayjs(endTime ?? startTime).isAfter(dayjs()),
  }
}
