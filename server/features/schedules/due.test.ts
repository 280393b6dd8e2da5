import { expect, test } from 'vitest'
import { EventClass } from '@/model/eventClasses'
import { finishEvent, newEvent, setEventTitle, setTimeSection } from '@/model/eventCodes'
import { addEventMembers, removeEventMembers } from '@/model/members'
import * as codes from '@/model/schedules'
import { DAY, midnight } from '../../days'
import { personId } from '../../demo/people'
import { startTeam, type Name } from '../../testTeam'
import { sendDueReminders } from '../chat/reminders'
import { eventRow } from '../events/access'
import { addEvent, setMember } from '../events/write'

const team = startTeam()
const { call } = team
const [me, colleague] = ['王雨桐', '李晓明'] as const
const [MINUTE, HOUR] = [60_000, 3_600_000]
const iso = (time: number) => new Date(time).toISOString()

/** Who hears of it in the minute before a time, as if the server had last looked at another one. */
async function heard(title: string, until: number, from = until - MINUTE): Promise<string[]> {
  const { db } = team.server
  db.run('DELETE FROM notices')
  db.run('DELETE FROM remindedUntil')
  db.insert('remindedUntil', { time: from })
  await sendDueReminders(team.server, until)
  const told = db.all<{ title: string; user: string }>('SELECT title, user FROM notices ORDER BY user')
  return told.flatMap(notice => (notice.title.endsWith(` ${title}`) ? notice.user : []))
}

const set = (name: Name, object: object | null, vars: codes.ScheduleVars) =>
  call(name, codes.setSchedule, { object, vars } as never)
const eventCalled = (title: string) =>
  team.server.db.get<{ idCode: string }>('SELECT idCode FROM events WHERE title = ?', title)!
const entryOf = ({ idCode }: { idCode: string }) => ({
  idCode: idCode.replace(/.*@/, `${codes.ScheduleClass.Schedule}@`),
})

async function plan(title: string, start: number, reminder: codes.ScheduleVars = {}) {
  const vars = { title, startTime: iso(start), endTime: iso(start + HOUR), ...reminder }
  await set(me, null, vars)
  return { event: eventCalled(title), vars }
}
async function repeat(title: string, start: number, rules: Partial<codes.ScheduleRules>) {
  const { event } = await plan(title, start)
  const object = team.server.db.get<{ idCode: string }>(
    'SELECT content AS idCode FROM contentLinks WHERE event = ?',
    event.idCode,
  )!
  const [known] = await call(me, codes.scheduleRules, { object, vars: object })
  await call(me, setTimeSection, { object, vars: { ...known!, remind: true, ...rules } })
  return event
}

test.each([
  ['ten days ahead', -10 * DAY],
  ['a year ahead', -365 * DAY],
  ['two days after it began', 2 * DAY],
])('a reminder comes %s, once', async (title, interval) => {
  const start = midnight(400) + 9 * HOUR
  await plan(title, start, { remind: true, interval })
  const due = start + interval
  expect(await heard(title, due - MINUTE)).toEqual([])
  expect(await heard(title, due)).toEqual([personId(me)])
  expect(await heard(title, due + MINUTE)).toEqual([])
})

test('what repeats reminds of each of its days, also months ahead and after the first one is done', async () => {
  const start = midnight(1) + 9 * HOUR
  const event = await repeat('体检', start, { repeatUnit: 1, repeatInterval: 100, remindInterval: -90 * 24 * 60 })
  await call(me, finishEvent, { object: event })
  for (const day of [100, 200]) expect(await heard('体检', start + (day - 90) * DAY)).toEqual([personId(me)])
  expect(await heard('体检', start + 50 * DAY)).toEqual([])
})

test('what the server has missed is said as long as it hasn’t begun', async () => {
  const start = midnight(5) + 9 * HOUR
  await plan('出差', start, { remind: true, interval: -2 * DAY })
  expect(await heard('出差', start - HOUR, start - 3 * DAY)).toEqual([personId(me)])
  expect(await heard('出差', start + HOUR, start - 3 * DAY)).toEqual([])
})

test('whoever has set a reminder is reminded, whoever has the date in his calendar, until he can’t see it', async () => {
  const [start, members] = [midnight(3) + 9 * HOUR, [{ user: { idCode: personId(colleague) } }]]
  const remind = (name: Name, title: string) =>
    set(name, entryOf(eventCalled(title)), { title, remind: true, startTime: iso(start), endTime: iso(start + HOUR) })

  const { tenant } = eventRow(team.server, eventCalled('城南门店翻新').idCode)!
  const task = addEvent(team.server, { purpose: EventClass.Task, creator: personId(me), tenant, title: '送样' })
  await remind(me, '送样')
  setMember(team.server, task.idCode, personId(colleague), { executor: 1 })
  expect(await heard('送样', start)).toEqual([personId(me)])

  const { event } = await plan('选址', start)
  await call(me, addEventMembers, { object: event, vars: { members } })
  team.server.db.run('UPDATE events SET needConfirm = 1 WHERE idCode = ?', event.idCode)
  await remind(colleague, '选址')
  expect(await heard('选址', start)).toEqual([personId(colleague)])
  await call(me, removeEventMembers, { object: event, vars: { members } })
  expect(await heard('选址', start)).toEqual([])
})

test('a date planned for a finished project is neither done nor late, and reminds', async () => {
  const project = await call(me, newEvent, { vars: {} })
  await call(me, setEventTitle, { object: { ...project, title: '展会' } })
  const at = (time: number) => ({ startTime: iso(time), endTime: iso(time + HOUR) })
  const [past, next] = [midnight(-2), midnight(2) + 9 * HOUR]
  await set(me, project, { title: '回顾', ...at(past) })
  await set(me, project, { title: '看结算', ...at(next), remind: true })
  await call(me, finishEvent, { object: project })
  const vars = { beginDate: iso(past), endDate: iso(next + DAY), ownerIdCode: '' }
  const found = await call(me, codes.getRepeatSchedules, { vars })
  const planned = found.filter(({ title }) => title === '回顾' || title === '看结算')
  const isSaid = ({ classCodes }: codes.Schedule) =>
    [codes.ScheduleClass.Delayed, 'morvane.platform.event.state.DurationEventFinished'].some(code =>
      classCodes!.includes(code),
    )
  expect(planned.map(one => [isSaid(one), one.state, one.main!.state])).toEqual([
    [false, 0, 0],
    [false, 0, 0],
  ])
  expect(await heard('看结算', next)).toEqual([personId(me)])
})

test('a date that is moved closer than its reminder rings at once, and none that has rung', async () => {
  const now = Date.now()
  const { event, vars } = await plan('盘点', now + 5 * DAY, { remind: true, interval: -2 * DAY })
  const move = (start: number, object = entryOf(event)) =>
    set(me, object, { ...vars, startTime: iso(start), endTime: iso(start + HOUR) })
  const soon = () => heard('盘点', Date.now() + MINUTE, now - MINUTE)
  expect(await soon()).toEqual([])
  await move(now + DAY)
  expect(await soon()).toEqual([personId(me)])
  // the next minute has come, and a colleague puts it half an hour later
  team.server.db.run('UPDATE eventReminders SET since = 0')
  await move(now + DAY + HOUR / 2)
  expect(await soon()).toEqual([])

  await set(me, event, { ...vars, title: '对账' })
  const own = team.server.db.get<{ idCode: string }>("SELECT idCode FROM schedules WHERE title = '对账'")!
  await set(me, own, { ...vars, title: '对账', startTime: iso(now + DAY), endTime: iso(now + DAY) })
  expect(await heard('对账', Date.now() + MINUTE, now - MINUTE)).toEqual([personId(me)])
})

test('another time of day rings at once for the day whose reminder it has jumped over, and for no later one', async () => {
  const [now, start] = [Date.now(), midnight(1) + 9 * HOUR]
  const interval = -Math.floor((start - now - HOUR / 2) / MINUTE) * MINUTE
  const event = await repeat('早会', start, { repeatUnit: 1, remindInterval: interval / MINUTE })
  const times = { startTime: iso(start - HOUR), endTime: iso(start) }
  await set(me, entryOf(event), { title: '早会', ...times, remind: true, interval })
  expect(await heard('早会', Date.now() + MINUTE, now - MINUTE)).toEqual([personId(me)])
})

test('whoever chooses a moment that has passed is told so, and nobody who changes something else', async () => {
  const start = Date.now() + HOUR
  const passed = { remind: true, interval: -2 * HOUR }
  await expect(plan('交稿', start, passed)).rejects.toThrow('提醒时间已过')
  const { event, vars } = await plan('交稿', start, { remind: true, interval: -HOUR / 2 })
  const object = entryOf(event)
  await expect(set(me, object, { ...vars, ...passed })).rejects.toThrow('提醒时间已过')
  await expect(set(me, event, { ...vars, ...passed })).rejects.toThrow('提醒时间已过')

  const yesterday = { startTime: iso(start - DAY), endTime: iso(start - DAY + HOUR) }
  await set(me, object, { ...vars, ...yesterday })
  await set(me, object, { ...vars, ...yesterday, title: '交稿了' })
  await repeat('查岗', start - DAY, { repeatUnit: 1, remindInterval: -60 })
})
