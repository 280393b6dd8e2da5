import { EventClass } from '@/model/eventClasses'
import { ScheduleClass } from '@/model/schedules'
import { refuse } from '../../answers'
import { DAY, dayOf, startOfDay } from '../../days'
import type { Db } from '../../db'
import type { TeamServer } from '../../teamServer'
import { moreOf } from '../events/access'
import { iso } from '../events/records'
import type { EventRow } from '../events/tables'
import { addEvent, saveMore, setMember } from '../events/write'
import { repeatsOn, spanOf } from './records'
import type { RepeatRule } from './tables'
import { addTimes, setEventTimes } from './times'

const firstDayOf = (rule: EventRow) => {
  const { start, end } = spanOf(rule)
  return startOfDay(dayOf(start ?? end!))
}

/** The event that holds the rule of another: itself, or the one that it was made of for its day. */
export const ruleHolder = (db: Db, event: EventRow) =>
  event.repeatRule || event.stoppedRule
    ? event
    : db.get<EventRow>(
        'SELECT * FROM events WHERE instr(coalesce(repeatRule, stoppedRule), ?) > 0',
        JSON.stringify(event.idCode),
      )

const daysMadeBy = (db: Db, { made = {} }: Pick<RepeatRule, 'made'>) =>
  Object.values(made).flatMap(idCode => db.get<EventRow>('SELECT * FROM events WHERE idCode = ?', idCode) ?? [])

/** The occurrence takes the rule's people along. Asked for again, the same one answers. */
export function makeOccurrence(server: TeamServer, rule: EventRow, date: string): string {
  const { db } = server
  const settings = JSON.parse(rule.repeatRule!) as RepeatRule
  const known = settings.made?.[date]
  if (known && db.get('SELECT 1 FROM events WHERE idCode = ?', known)) return known
  const { start, end } = spanOf(rule)
  const first = firstDayOf(rule)
  if (startOfDay(date) === first) return rule.idCode
  if (!repeatsOn({ ...settings, made: {} }, first, startOfDay(date))) refuse('这一天没有此日程')
  const shift = startOfDay(date) - first
  const { title, creator, tenant, icon, more } = rule
  const made = addEvent(server, {
    // a day of a project or a task is no project or task itself
    purpose: rule.purpose === EventClass.Conference ? EventClass.Conference : EventClass.Memo,
    title,
    creator,
    tenant,
    icon,
    startTime: start === undefined ? null : iso(start + shift),
    endTime: end === undefined ? null : iso(end + shift),
    more: { ...(JSON.parse(more) as object), states: [ScheduleClass.Repeated] },
  })
  for (const { user, executor } of db.all<{ user: string; executor: number }>(
    'SELECT user, executor FROM eventMembers WHERE event = ?',
    rule.idCode,
  ))
    setMember(server, made.idCode, user, { executor })
  db.run(
    'INSERT INTO eventReminders SELECT user, ?, interval FROM eventReminders WHERE event = ?',
    made.idCode,
    rule.idCode,
  )
  addTimes(server, made)
  const repeatRule = JSON.stringify({ ...settings, made: { ...settings.made, [date]: made.idCode } })
  db.run('UPDATE events SET repeatRule = ? WHERE idCode = ?', repeatRule, rule.idCode)
  return made.idCode
}

/** A rule for the 29th of February pauses for up to eight years. */
const LONGEST_PAUSE = 8 * 366

/** The first day of what repeats holds the rule. When it goes its own way, the next day takes the rule over. */
export function passOnRule(server: TeamServer, rule: EventRow) {
  const { db } = server
  const kept = rule.repeatRule ?? rule.stoppedRule
  if (!kept || !(rule.startTime ?? rule.endTime)) return
  const settings = JSON.parse(kept) as RepeatRule
  const first = firstDayOf(rule)
  const nextDay = () => {
    const later = Array.from({ length: LONGEST_PAUSE }, (_, n) => first + (n + 1) * DAY)
    const next = later.find(day => repeatsOn(settings, first, day))
    return next === undefined ? undefined : makeOccurrence(server, rule, dayOf(next))
  }
  const heir = rule.repeatRule ? nextDay() : daysMadeBy(db, settings)[0]?.idCode
  const passedOn = JSON.stringify({ ...settings, made: { ...settings.made, [dayOf(first)]: rule.idCode } })
  const column = rule.repeatRule ? 'repeatRule' : 'stoppedRule'
  if (heir) db.run(`UPDATE events SET ${column} = ? WHERE idCode = ?`, passedOn, heir)
  db.run(`UPDATE events SET ${column} = NULL WHERE idCode = ?`, rule.idCode)
}

/** One day gets a time that the others don't have. */
export function standAlone(server: TeamServer, row: EventRow) {
  if (!row.repeatRule) return
  passOnRule(server, row)
  saveMore(server, row.idCode, { ...moreOf(row), states: [ScheduleClass.Repeated] })
}

/** All events of what repeats, or has repeated; nothing for any other event. */
export function seriesOf(db: Db, event: EventRow): EventRow[] {
  const isDay = event.repeatRule || event.stoppedRule || moreOf(event).states?.includes(ScheduleClass.Repeated)
  const holder = isDay ? ruleHolder(db, event) : undefined
  if (!holder) return []
  const rule = JSON.parse((holder.repeatRule ?? holder.stoppedRule)!) as RepeatRule
  return [holder, ...daysMadeBy(db, rule)]
}

/** The event stays, without a time. */
export function leaveCalendar(server: TeamServer, row: EventRow) {
  passOnRule(server, row)
  setEventTimes(server, row, { startTime: null, endTime: null })
}
