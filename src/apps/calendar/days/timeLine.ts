import dayjs, { type ConfigType } from 'dayjs'
import type { Schedule } from '@/model/schedules'
import type { ScheduleEntry } from './dayGroups'
import { dayText } from './days'

/** Far from home a day as a whole reaches into the next one, and still stands on its own date alone. */
function isElsewhere({ wholeDay, scheduleContent: at = {} }: Schedule, day: string) {
  return !!wholeDay && at.startDate !== day && at.endDate !== day
}

/** A schedule on one day's line of times. A long one shows only the end that stands on this day. */
function timeLineEntry(event: Schedule, day: ConfigType): ScheduleEntry {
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

export const timeLine = (schedules: Schedule[], day: ConfigType) =>
  schedules.filter(one => !isElsewhere(one, dayText(dayjs(day)))).map(one => timeLineEntry(one, day))
