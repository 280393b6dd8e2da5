import { isSame } from '@/model/based'
import * as codes from '@/model/schedules'
import type { Repeating, ScheduleRules } from '@/model/schedules'
import { asChosen } from '@/model/teamDays'
import { answer, refuse, type Call } from '../../answers'
import { startOfDay } from '../../days'
import { eventFor, Role } from '../events/access'
import { linkFor } from '../events/links'
import { iso } from '../events/records'
import type { EventRow } from '../events/tables'
import { tellChanged, touch } from '../events/write'
import { foundEvent, spanOf, toSchedule } from './records'
import { ruleHolder } from './series'
import { reminderOf, type RepeatRule } from './tables'
import { movedTimes, setEventTimes, timesOfDays, type Times } from './times'

const MINUTE = 60_000

export function repeatingOf(call: Pick<Call, 'db'>, event: EventRow): Required<Repeating> {
  const rule = ruleHolder(call.db, event)?.repeatRule
  const { unit = 0, interval = 1, days = [] } = rule ? (JSON.parse(rule) as RepeatRule) : {}
  return { repeatUnit: unit, repeatInterval: interval, repeatDayList: days }
}

answer(codes.scheduleRules, call => {
  const { link, row } = linkFor(call, call.vars)
  const found = foundEvent(call, row.idCode)
  const { start, end } = spanOf(row)
  const { scheduleContent } = toSchedule(found, { start, end })
  const remind = found.reminder !== null
  return [
    {
      ...scheduleContent,
      idCode: link.content,
      duration: start === undefined || end === undefined ? undefined : Math.round((end - start) / MINUTE),
      remind,
      remindInterval: remind ? found.reminder! / MINUTE : 0,
      ...repeatingOf(call, row),
    },
  ]
})

const wholeNumbers = (values: unknown, most: number) =>
  [...new Set(Array.isArray(values) ? values.map(Number) : [])].filter(
    value => Number.isInteger(value) && value >= 1 && value <= most,
  )

function ruleOf({ repeatUnit, repeatInterval = 1, repeatDayList }: Repeating): RepeatRule | undefined {
  if (!repeatUnit) return undefined
  if (repeatUnit === 1) return { unit: 1, interval: Math.max(1, Math.trunc(Number(repeatInterval)) || 1) }
  if (repeatUnit === 4) return { unit: 4 }
  if (repeatUnit !== 2 && repeatUnit !== 3) return refuse('重复方式不正确')
  const days = wholeNumbers(repeatDayList, repeatUnit === 2 ? 7 : 31)
  return days.length ? { unit: repeatUnit, days } : refuse('请选择重复的日期')
}

/** Days that have an event of their own keep it, whatever the rule becomes. */
function setRepeating(call: Call, event: EventRow, repeating: Repeating) {
  const { db } = call
  const [known, next] = [ruleHolder(db, event), ruleOf(repeating)]
  if (!known?.repeatRule && !next) return
  const { row } = eventFor(call, known ?? event, Role.member)
  const { made = {} } = JSON.parse(row.repeatRule ?? row.stoppedRule ?? '{}') as Partial<RepeatRule>
  const kept = next || Object.keys(made).length ? JSON.stringify({ ...next, made }) : null
  const both = next ? [kept, null] : [null, kept]
  db.run('UPDATE events SET repeatRule = ?, stoppedRule = ? WHERE idCode = ?', ...both, row.idCode)
  tellChanged(call.server, row.idCode)
}

function timesFrom({ startDate = '', endDate, startTime, duration = 0 }: ScheduleRules): Times {
  if (!startDate) refuse('日期不正确')
  const isWhole = (startTime ?? -1) < 0
  if (isWhole) return timesOfDays({ startDate, endDate: endDate || startDate })
  const times = timesOfDays({ startDate, startTime: startTime! })
  const end = startOfDay(startDate) + (startTime! + Math.max(0, duration)) * MINUTE
  return { ...times, endTime: iso(asChosen(end)) }
}

/** The time and its repetition are everybody's, the reminder is the user's own. */
export function setRules(call: Call, event: EventRow, rules: ScheduleRules, base?: Partial<ScheduleRules>) {
  const { db, server, user } = call
  const begun = base?.startDate ? timesFrom({ ...base, idCode: rules.idCode }) : undefined
  const times = movedTimes(event, timesFrom(rules), begun)
  db.transaction(() => {
    if (!isSame(times, { startTime: event.startTime, endTime: event.endTime })) setEventTimes(server, event, times)
    if (!base || !isSame(ruleOf(rules), ruleOf(base))) setRepeating(call, event, rules)
    db.run('DELETE FROM eventReminders WHERE user = ? AND event = ?', user.idCode, event.idCode)
    const interval = reminderOf((Number(rules.remindInterval) || 0) * MINUTE, () => refuse('提醒时间不正确'))
    if (rules.remind) db.run('INSERT INTO eventReminders VALUES (?, ?, ?)', user.idCode, event.idCode, interval)
    touch(server, event, user.idCode)
  })
}
