import { GroupSovf } from '@/model/constants'
import { EventClass } from '@/model/eventClasses'
import * as codes from '@/model/schedules'
import { answer, refuse, type Call } from '../../answers'
import { DAY, dayOf, startOfDay } from '../../days'
import { clientAction, menu, MenuGroup } from '../../menus'
import { pageOf } from '../../paging'
import { eventFor, eventRow, inTemplate, Role, roleIn } from '../events/access'
import { eventReader } from '../events/eventReader'
import { isAgreed } from '../events/locks'
import { iso } from '../events/records'
import { holdBack } from '../events/unsaved'
import type { ContentRow } from '../events/tables'
import { addEvent } from '../events/write'
import { tenantOf } from '../events/new'
import {
  eventOfSchedule,
  foundEvent,
  marksBetween,
  nextSchedules,
  schedulesAround,
  schedulesBetween,
  spanOf,
  toSchedule,
} from './records'
import { sectionTimes } from './sections'
import { holderOfDay, makeOccurrence } from './series'
import { stretchFrom, type Stretch } from './stretches'
import { OWN_DATES, type ScheduleRow } from './tables'
import { addTimes } from './times'

type Ranged = Call<{ beginDate: string; endDate?: string }>

/** Calendars show a month at most. */
const LONGEST = 400 * DAY
function stretchOf({ vars: { beginDate, endDate } }: Ranged): Stretch {
  const asked = stretchFrom(beginDate, endDate)
  const to = endDate ? asked.to : asked.from + LONGEST
  return to - asked.from > LONGEST ? refuse('一次最多查看一年的日程') : { ...asked, to }
}
const between = (call: Ranged) => schedulesBetween(call, stretchOf(call))

answer(codes.getMySchedules, call => marksBetween(call, stretchOf(call)))
answer(codes.myScheduleList, between)

/** Whoever asks for today tells by which clock he lives now. */
answer(codes.getRepeatSchedules, call => {
  const asked = stretchOf(call)
  const { from, to, ahead = 0 } = asked
  const isNow = from <= Date.now() && Date.now() < to
  if (isNow && ahead !== call.session.ahead)
    call.db.run('UPDATE sessions SET ahead = ? WHERE token = ?', ahead, call.session.token)
  return schedulesBetween(call, asked)
})

answer(codes.mySchedulePage, call => {
  const [size, from] = pageOf(call.vars, { usual: 20, most: 100 })
  const asked = stretchFrom(call.vars.beginDate, call.vars.endDate)
  return nextSchedules(call, asked, from + size).slice(from, from + size)
})

export const linkOf = ({ db }: Pick<Call, 'db'>, { link }: ScheduleRow) =>
  db.get<ContentRow>('SELECT * FROM contentLinks WHERE idCode = ?', link)

export const ownSchedule = ({ db, user }: Call, idCode = '') =>
  db.get<ScheduleRow>(`${OWN_DATES} WHERE schedules.idCode = ? AND user = ?`, idCode, user.idCode)

answer(codes.scheduleDetail, call => {
  const { idCode } = call.vars
  const own = ownSchedule(call, idCode)
  const { row, role } = eventFor(call, { idCode: own?.event ?? eventOfSchedule(idCode) })
  // a span of time moves where it stands
  const readonly = own ? !!sectionTimes(linkOf(call, own)) : role < Role.executor || isAgreed(call.server, row)
  const schedule = { ...toSchedule(foundEvent(call, row.idCode), spanOf(own ?? row), { own }), readonly }
  const at = schedule.startTime ?? schedule.endTime
  if (!at) return [schedule]
  const { conflict } = schedulesAround(call, at).find(one => one.idCode === schedule.idCode) ?? {}
  return [{ ...schedule, conflict }]
})

const planning = clientAction('apps/calendar/planEvent', '添加日程', 'ea01', 32, {
  clientOptions: { menuGroup: MenuGroup.more, noChange: true },
})
menu({ group: GroupSovf.menu, tag: EventClass.Event }, call => {
  const row = eventRow(call.server, call.object.idCode)
  return row && roleIn(call, row) >= Role.member && !inTemplate(call.server, row) ? [planning] : []
})

/** Also where one looks for what can be added, without an event. */
const onItsOwn = [
  clientAction('apps/calendar/planEvent', '添加日程', 'ea01', 4),
  clientAction('apps/calendar/browseScheduleList', '近期日程', 'ea01', 5),
]
menu({ group: GroupSovf.cmd }, ({ view }) => (view.code === 'project' ? onItsOwn : []))

answer(codes.scheduleOfEvent, call => {
  const { idCode } = call.vars
  const { startTime, endTime } = ownSchedule(call, idCode) ?? eventFor(call, { idCode }).row
  return [{ startTime, endTime }]
})

answer(codes.newMemo, call => {
  const { server, user, vars } = call
  const day = startOfDay(/^\d{4}-\d\d-\d\d$/.test(vars.startDate ?? '') ? vars.startDate! : dayOf(Date.now()))
  const memo = server.db.transaction(() => {
    const row = addEvent(server, {
      purpose: EventClass.Memo,
      creator: user.idCode,
      tenant: tenantOf(call),
      startTime: iso(day),
      endTime: iso(day + DAY - 1),
    })
    addTimes(server, row)
    if (vars.isUnsaved) holdBack(server, row)
    return row
  })
  return eventReader(call).self(memo)
})

/** The day that held the rule may have gone or moved since a page was loaded: another one holds it now. */
function seriesNow({ db, server }: Call, idCode: string) {
  const row = eventRow(server, idCode)
  return row?.repeatRule ? row : (holderOfDay(db, idCode) ?? row)
}

function dayOfSeries(call: Call, idCode: string, date: string) {
  const { row } = eventFor(call, seriesNow(call, idCode), Role.member)
  if (!(row.repeatRule ?? row.stoppedRule) || Number.isNaN(startOfDay(date))) refuse('此日程不重复')
  return makeOccurrence(call.server, row, date)
}

answer(codes.setRepeated, call => {
  const { db, object, vars } = call
  const { idCode } = object as codes.Schedule
  const day = db.transaction(() => dayOfSeries(call, eventOfSchedule(idCode), vars.currentDate))
  const found = foundEvent(call, day)
  return toSchedule(found, spanOf(found))
})
