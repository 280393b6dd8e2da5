import { computed, ref, watch } from 'vue'
import dayjs from 'dayjs'
import { onPhone } from '@/kit/phone'
import { actionSheet, toast } from '@/kit/voices'
import { isClass } from '@/model/objects'
import { ScheduleClass } from '@/model/schedules'
import { $utils } from '@/services'
import { AlermManage } from '@/services/alermManage'
import { showFailure } from '@/services/failure'
import { ownMoments } from '@/services/teamClock'
import {
  firstLine,
  readSetting,
  REFUSED,
  remindedOf,
  reminderText,
  removeSetting,
  SOURCE,
  writeSetting,
  type AlermSetting,
  type TimeKind,
} from './alarmSettings'
import type { ScheduleEntry } from '../days/dayGroups'
import { updateScheduleAlerm } from './alarmActions'
import { occurrenceOf } from './occurrence'
import { ringsAt } from './scheduleForm'

const CANCEL = -1
const MINUTE = 60_000
const ranges = [
  { value: 0, text: '准点提醒' },
  { value: 5, text: '提前5分钟' },
  { value: 15, text: '提前15分钟' },
  { value: 30, text: '提前30分钟' },
  { value: 60, text: '提前1小时' },
  { value: 120, text: '提前2小时' },
  { value: CANCEL, text: '取消提醒' },
]

/** An entry's reminder in the phone's calendar. The last day of a long schedule has one of its own. */
export function useReminder(entry: () => ScheduleEntry, changed: () => void) {
  const event = () => remindedOf(entry().event)
  const repeats = () => isClass(entry().event, ScheduleClass.Repeat)
  const kinds = (): TimeKind[] => {
    const { isStart, isEnd } = entry()
    if (isStart) return [1]
    return isEnd ? [2] : [1, 2]
  }

  const setting = ref<AlermSetting | null>(null)
  function read() {
    try {
      const found = kinds().reduce<AlermSetting | null>((first, kind) => first ?? readSetting(event(), kind), null)
      // all days of what repeats lead to one event, and only one of them may have a reminder
      setting.value = repeats() && found?.alermTime !== timeToRemind()?.time ? null : found
    } catch (error) {
      $utils.qnLogs.log('读取提醒出错', error)
      setting.value = null
    }
  }

  /** A colleague may have moved the event, also since this list was loaded. */
  async function follow() {
    try {
      if (!(await AlermManage.isSilent())) return
      if (await updateScheduleAlerm({ object: event(), vars: { schedule: entry() } })) changed()
    } catch {
      // the next look at the list tries again
    }
    read()
  }
  function isBehind({ timeKind, alermTime }: AlermSetting) {
    const { start, end } = ownMoments(entry().event)
    return alermTime !== ((timeKind === 2 && end) || start)?.valueOf()
  }
  watch(
    () => entry().event,
    () => {
      read()
      if (setting.value && isBehind(setting.value)) void follow()
    },
    { immediate: true },
  )

  function timeToRemind() {
    const { startTime, isEnd } = entry()
    const { start, end } = ownMoments(entry().event)
    const kind: TimeKind = isEnd || !startTime ? 2 : 1
    const time = kind === 1 ? start : end
    return time && { kind, time: time.valueOf() }
  }

  async function choose() {
    const target = timeToRemind()
    if (!target) return toast('请先设置时间')
    const known = setting.value
    const offered = ranges.filter(({ value }) => value !== CANCEL || known?.alermId)
    const items = offered.map(({ text }) => text)
    const notes = offered.map(({ value }) => (value === CANCEL ? '' : ringsAt(dayjs(target.time), -value)))
    const chosen = offered[await actionSheet({ title: '提醒设置', items, notes, color: '#008AFF' })]
    if (!chosen) return
    // the phone takes an entry for the past too, and then never rings
    if (chosen.value !== CANCEL && target.time - chosen.value * MINUTE <= Date.now()) return toast('提醒时间已过')
    await apply(target, chosen.value, known)
  }

  async function eventToRemind() {
    try {
      return remindedOf(await occurrenceOf(entry().event))
    } catch (error) {
      showFailure(error)
    }
  }

  async function apply({ kind, time }: { kind: TimeKind; time: number }, ahead: number, known: AlermSetting | null) {
    const data = await eventToRemind()
    if (!data) return
    const request = {
      alermId: known?.alermId,
      alermTime: time,
      timeKind: kind,
      alermAhead: ahead,
      title: firstLine(data.title),
      content: SOURCE,
      data,
    }
    if (!(await AlermManage.setSystemAlerm(request))) return toast(REFUSED)
    // the entry that was replaced may have been the other end's
    if (known?.timeKind) removeSetting(data, known.timeKind)
    if (ahead === CANCEL) toast('已取消提醒')
    else {
      const { idCode } = data
      const alermText = reminderText(time, ahead)
      writeSetting(data, kind, { idCode, alermId: request.alermId, alermTime: time, alermAhead: ahead, alermText })
      toast(onPhone ? '设置提醒成功，请在手机日历里查看' : `设置提醒成功：${alermText}`)
    }
    read()
    if (repeats()) changed()
    else if (ahead !== CANCEL) void follow()
  }

  return { reminder: computed(() => setting.value?.alermText), choose }
}
