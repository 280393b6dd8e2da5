import { computed, ref, shallowRef, watch } from 'vue'
import dayjs from 'dayjs'
import { toast } from '@/kit/voices'
import { getMySchedules, getRepeatSchedules, ScheduleClass, type Schedule } from '@/model/schedules'
import { useToday } from '@/components/useToday'
import { usePage } from '@/kit/pages'
import { $utils } from '@/services'
import { buildDayGroups, buildMarks, type DayMark, type ScheduleDayGroup } from './dayGroups'
import { weekStart } from './days'
import { openSchedule } from '../schedule/openSchedule'

const { DC, isClass, qnLogs, uiService } = $utils
/** The schedules of the day before stay for as long as a quick answer takes. */
const QUICK_MS = 300

/** Asks for something and drops every answer but the one to the last question. */
function latest<Answer>(ask: () => Promise<Answer>, take: (answer: Answer) => void) {
  let turn = 0
  const isLoading = ref(false)
  async function load() {
    const mine = ++turn
    isLoading.value = true
    try {
      const answer = await ask()
      if (mine === turn) take(answer)
    } catch (error) {
      if (mine === turn) toast('请稍后再试')
      qnLogs.log('加载日程出错', error)
    }
    if (mine === turn) isLoading.value = false
  }
  return { load, isLoading }
}

/** The user's calendar: the days of a week or a month with their marks, and what stands on the chosen day. */
export function useCalendar() {
  const page = usePage()
  const isMonth = ref(false)
  const today = useToday()
  const day = ref(today.value)
  const marks = shallowRef<DayMark[]>([])
  const found = shallowRef<{ day: string; groups: ScheduleDayGroup[] }>()

  /** The month grid shows days of its neighbours too. */
  function range() {
    const first = isMonth.value ? dayjs(day.value).startOf('month').startOf('week') : weekStart(day.value)
    const last = isMonth.value ? dayjs(day.value).endOf('month').endOf('week').add(1, 'ms') : first.add(1, 'week')
    return { beginDate: first.toISOString(), endDate: last.toISOString() }
  }
  const ask = async (code: typeof getMySchedules, vars: { beginDate: string; endDate: string }) => {
    const ownerIdCode = DC.getSubject().idCode
    return (await uiService.executeBffAction(code, { object: null, vars: { ...vars, ownerIdCode } })).result ?? []
  }

  const overview = latest(
    () => ask(getMySchedules, range()),
    schedules => (marks.value = buildMarks(schedules)),
  )
  const list = latest(
    async () => {
      const shown = day.value
      const vars = { beginDate: dayjs(shown).toISOString(), endDate: dayjs(shown).add(1, 'day').toISOString() }
      return { day: shown, groups: buildDayGroups(await ask(getRepeatSchedules, vars), shown) }
    },
    answer => (found.value = answer),
  )
  const forgetOthers = () => {
    if (found.value?.day !== day.value) found.value = undefined
  }
  async function loadDay() {
    const timer = setTimeout(forgetOthers, QUICK_MS)
    await list.load()
    clearTimeout(timer)
    forgetOthers()
  }
  const loadAll = () => Promise.all([overview.load(), loadDay()])

  /** Another week or month has other marks. */
  function choose(next: string) {
    const unit = isMonth.value ? 'month' : 'week'
    const isElsewhere = !dayjs(next).isSame(day.value, unit)
    day.value = next
    return isElsewhere ? loadAll() : loadDay()
  }

  function toggle() {
    isMonth.value = !isMonth.value
    day.value = today.value
    return loadAll()
  }
  // whoever looks at today goes on with the new one
  watch(today, (now, before) => day.value === before && choose(now))

  async function open(schedule: Schedule) {
    await openSchedule(page, schedule, day.value, loadAll)
    if (isClass(schedule, ScheduleClass.Repeat)) void loadAll()
  }

  return {
    isMonth,
    today,
    day,
    marks,
    entries: computed(() => found.value?.groups.flatMap(({ schedules }) => schedules)),
    isLoading: list.isLoading,
    loadAll,
    choose,
    toggle,
    open,
  }
}
