import { computed, reactive, ref } from 'vue'
import dayjs from 'dayjs'
import { queryRows } from '@/components/lists/queryRows'
import { setTimeSection } from '@/model/eventCodes'
import { scheduleRules, type ScheduleRules } from '@/model/schedules'
import { $utils } from '@/services'
import { byOwnClock, byTeamClock } from '@/services/teamClock'

const NINE = 9 * 60
const HALF_HOUR = 30

/** All that there is to say about an event's time. Nothing is saved before it has come from the server. */
export function useScheduleRules(idCode: string) {
  const rules = reactive<ScheduleRules>({ idCode })
  const state = ref<'loading' | 'loaded' | 'failed'>('loading')
  /** what the other way of saying it goes back to */
  let timed = { startTime: NINE, duration: HALF_HOUR }
  let lastDay = ''
  /** as a colleague may have changed it since */
  let begun: Partial<ScheduleRules> = {}

  async function load() {
    state.value = 'loading'
    try {
      const [row] = await queryRows(scheduleRules, { idCode })
      if (!row) throw new Error('no such content')
      begun = { ...row }
      Object.assign(rules, row)
      rules.startDate ||= row.endDate || dayjs().format('YYYY-MM-DD')
      rules.duration ??= HALF_HOUR
      lastDay = row.endDate ?? ''
      if (!isWhole.value) timed = { startTime: row.startTime!, duration: rules.duration }
      state.value = 'loaded'
    } catch (error) {
      state.value = 'failed'
      $utils.qnLogs.log('加载时间信息出错', error)
    }
  }
  void load()

  const isWhole = computed(() => (rules.startTime ?? -1) < 0)
  function setWhole(whole: boolean) {
    if (whole === isWhole.value) return
    if (whole) {
      timed = { startTime: rules.startTime!, duration: rules.duration! }
      Object.assign(rules, { startTime: null, endTime: null, endDate: lastDay })
    } else Object.assign(rules, { ...timed, endDate: '' })
  }

  const isOneDay = computed(() => !isWhole.value || !rules.endDate || rules.endDate === rules.startDate)
  function setDays(startDate: string, endDate: string) {
    lastDay = endDate
    Object.assign(rules, { startDate, endDate })
  }

  /** The days of a rule are the team's, and only the clock is the user's own. */
  const start = computed(() => byOwnClock({ startDate: rules.startDate, startTime: rules.startTime ?? -1 }))
  function setStart(chosen: { date: string; time: number }) {
    const { startDate, startTime } = byTeamClock({ startDate: chosen.date, startTime: chosen.time })
    setDays(startDate, chosen.time < 0 ? startDate : '')
    if (chosen.time < 0) setWhole(true)
    else rules.startTime = startTime
  }

  /** A new rule begins with the day on which the event stands. */
  function setRepeat(repeatUnit: number) {
    const day = dayjs(rules.startDate)
    const own = { 2: day.day() || 7, 3: day.date() }[repeatUnit]
    Object.assign(rules, { repeatUnit, repeatInterval: 1, repeatDayList: own ? [own] : [] })
  }
  function toggleDay(day: number) {
    const { repeatDayList = [] } = rules
    const others = repeatDayList.filter(each => each !== day)
    rules.repeatDayList =
      others.length < repeatDayList.length ? others : [...repeatDayList, day].sort((one, two) => one - two)
  }

  const save = () =>
    $utils.uiService.executeBlAction(setTimeSection, {
      object: { ...rules },
      vars: { ...rules, timeZone: 'Asia/Shanghai', _base: begun },
    })

  return { rules, state, load, isWhole, setWhole, isOneDay, setDays, start, setStart, setRepeat, toggleDay, save }
}
