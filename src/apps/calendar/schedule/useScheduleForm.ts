import { computed, ref } from 'vue'
import dayjs, { type Dayjs } from 'dayjs'
import type { Schedule } from '@/model/schedules'
import { asWholeDays, wholeDaysOf } from '@/services/teamClock'
import { reminderOf, remindersFor, usualStart } from './scheduleForm'

const DAY = 'YYYY-MM-DD'

/** Edits a schedule in place. Until its end is set by hand, that follows the start. */
export function useScheduleForm(schedule: () => Schedule) {
  const followsStart = ref(true)
  const reminders = ref(remindersFor({}))

  function fill() {
    const object = schedule()
    if (!object.startTime) object.startTime = object.endTime = usualStart().toISOString()
    else followsStart.value = !object.endTime || object.startTime === object.endTime
    reminders.value = remindersFor(object)
  }

  /** Abroad, whole days begin at another hour, and maybe the day before. */
  const wholeDays = computed(() => wholeDaysOf(schedule()))
  const start = computed(() => dayjs(wholeDays.value?.[0] ?? schedule().startTime ?? undefined))
  const end = computed(() => {
    const { startTime, endTime } = schedule()
    return wholeDays.value ? dayjs(wholeDays.value[1]).endOf('day') : dayjs(endTime ?? startTime ?? undefined)
  })

  /** It stays as long as it is. */
  function setDay(date: string) {
    const days = dayjs(date).diff(start.value.startOf('day'), 'day')
    const [first, last] = [start.value.add(days, 'day'), end.value.add(days, 'day')]
    const isWhole = !!wholeDays.value
    const moved = { startTime: first.toISOString(), endTime: last.toISOString() }
    Object.assign(schedule(), isWhole ? asWholeDays(first.format(DAY), last.format(DAY)) : moved)
  }

  const at = (day: Dayjs, minutes: number) =>
    day
      .startOf('day')
      .hour(Math.floor(minutes / 60))
      .minute(minutes % 60)
      .toISOString()
  /** A day as a whole goes by the device's clock as soon as one of its ends has a time. */
  function leaveWhole() {
    const [first, last] = [start.value, end.value]
    if (wholeDays.value) Object.assign(schedule(), { startTime: first.toISOString(), endTime: last.toISOString() })
  }
  function setStartTime(minutes: number) {
    const object = schedule()
    leaveWhole()
    object.startTime = at(start.value, minutes)
    if (followsStart.value) object.endTime = object.startTime
  }
  function setEndTime(minutes: number) {
    followsStart.value = false
    leaveWhole()
    schedule().endTime = at(end.value, minutes)
  }

  return {
    title: computed({ get: () => schedule().title, set: text => (schedule().title = text) }),
    start,
    end,
    reminders,
    fill,
    setDay,
    setStartTime,
    setEndTime,
    body: () => Object.assign(schedule(), reminderOf(reminders.value.choices, reminders.value.chosen)),
  }
}
