import { isClass } from '@/model/objects'
import { ScheduleClass, setRepeated, type Schedule } from '@/model/schedules'
import { $utils } from '@/services'

/** What repeats gets an event of its own for the day on which somebody looks at it. */
export async function occurrenceOf(schedule: Schedule, day = ''): Promise<Schedule> {
  if (!isClass(schedule, ScheduleClass.Repeat)) return schedule
  const { startDate, endDate } = schedule.scheduleContent ?? {}
  const vars = { currentDate: startDate || endDate || day }
  return (await $utils.uiService.executeBffAction(setRepeated, { object: schedule, vars })).result
}
