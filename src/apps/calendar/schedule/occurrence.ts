import { isClass } from '@/model/objects'
import { ScheduleClass, setRepeated, type Schedule } from '@/model/schedules'
import { $utils } from '@/services'

const dayOfSeries = async (schedule: Schedule, day = '', keeps = false) => {
  const { startDate, endDate } = schedule.scheduleContent ?? {}
  const vars = { currentDate: startDate || endDate || day, keeps }
  return (await $utils.uiService.executeBffAction(setRepeated, { object: schedule, vars })).result
}

/** What repeats gets an event of its own for the day on which somebody looks at it. */
export const occurrenceOf = async (schedule: Schedule, day?: string): Promise<Schedule> =>
  isClass(schedule, ScheduleClass.Repeat) ? dayOfSeries(schedule, day) : schedule

/** The same for somebody who has the phone remind him of the day, so that it goes its own way from now on. */
export const keptOccurrence = async (schedule: Schedule): Promise<Schedule> =>
  [ScheduleClass.Repeat, ScheduleClass.Repeated].some(state => isClass(schedule, state))
    ? dayOfSeries(schedule, '', true)
    : schedule
