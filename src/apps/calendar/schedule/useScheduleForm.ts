import { computed, ref } from 'vue'
import dayjs, { type Dayjs } from 'dayjs'
import type { Schedule } from '@/model/schedules'
import { reminderOf, remindersFor, usualStart } from './scheduleForm'

/** Edits a schedule of one day in place. Until its end is set by hand, that follows the start. */
export function useScheduleForm(schedule: () => Schedule) {
  const followsStart = ref(true)
  const reminders = ref(remindersFor({}))

  function fill() {
    const object = schedule()
    if (!object.startTime) object.startTime = object.endTime = usualStart().toISOString()
    else followsStart.value = !object.endTime || object.startTime === object.endTime
    reminders.value = remindersFor(object)
  }

  const start = computed(() => dayjs(schedule().startTime ?? undefined))
  const end = computed(() => dayjs(schedule().endTime ?? schedule().startTime ?? undefined))
  const onDay = (day: Dayjs, clock: Dayjs) => day.hour(clock.hour()).minute(clock.minute()).second(0).millisecond(0)
  const at = (minutes: number) => start.value.startOf('day').add(minutes, 'minute')

  function setStart(next: Dayjs) {
    const object = schedule()
    const clock = end.value
    object.startTime = next.toISOString()
    object.endTime = (followsStart.value ? next : onDay(next, clock)).toISOString()
  }

  return {
    start,
    end,
    reminders,
    fill,
    setDay: (date: string) => setStart(onDay(dayjs(date), start.value)),
    setStartTime: (minutes: number) => setStart(at(minutes)),
    setEndTime(minutes: number) {
      followsStart.value = false
      schedule().endTime = at(minutes).toISOString()
    },
    body: () => Object.assign(schedule(), reminderOf(reminders.value.choices, reminders.value.chosen)),
  }
}
