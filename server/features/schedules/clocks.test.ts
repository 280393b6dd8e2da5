import { expect, test } from 'vitest'
import { setEventTitle, setTimeSection } from '@/model/eventCodes'
import { getDashboard } from '@/model/home'
import * as codes from '@/model/schedules'
import { DAY } from '../../days'
import { startTeam } from '../../testTeam'
import { sendDueReminders } from '../chat/reminders'

const team = startTeam()
const { call } = team
const me = '孙浩然'
const iso = (time: number) => new Date(time).toISOString()

const contentOf = (event: string) =>
  team.server.db.get<{ idCode: string }>('SELECT content AS idCode FROM contentLinks WHERE event = ?', event)!

async function add(title: string, startDate: string, days: Partial<codes.ScheduleContent> = {}) {
  const memo = await call(me, codes.newMemo, { vars: { startDate } })
  await call(me, setEventTitle, { object: { ...memo, title } })
  const object = contentOf(memo.idCode)
  await call(me, codes.setScheduleContent, { object, vars: { ...object, startDate, endDate: startDate, ...days } })
  return memo
}

test.each([
  ['Los Angeles', -8],
  ['Kolkata', 5.5],
  ['Shanghai', 8],
  ['Auckland', 13],
])('a day in %s has its own times, and whole days by their date', async (_city, offset) => {
  const midnight = Date.parse('2027-03-10T00:00:00Z') - offset * 3_600_000
  await add('出游', '2027-03-10', { endDate: '2027-03-12' })
  await add('盘点', '2027-03-10')
  await add('交稿', '2027-03-10', { startDate: '', endDate: '2027-03-10' })
  await add('明天', '2027-03-11')
  const [startTime, endTime] = [iso(midnight + 3_600_000), iso(midnight + 7_200_000)]
  await call(me, codes.setSchedule, { object: null, vars: { title: '清晨', startTime, endTime } } as never)

  const own = ['出游', '盘点', '交稿', '明天', '清晨']
  const titlesOf = (found: codes.Schedule[]) => found.map(({ title }) => title!).filter(title => own.includes(title))
  const on = async (days: number) => {
    const [beginDate, endDate] = [iso(midnight + days * DAY), iso(midnight + (days + 1) * DAY)]
    return call(me, codes.getRepeatSchedules, { vars: { beginDate, endDate, ownerIdCode: '' } })
  }
  const today = await on(0)
  expect(titlesOf(today).sort()).toEqual(['交稿', '出游', '清晨', '盘点'])
  expect([titlesOf(await on(-1)), titlesOf(await on(1)), titlesOf(await on(2))]).toEqual([[], ['明天'], ['出游']])

  const vars = { startTime: iso(midnight), endTime: iso(midnight + DAY - 1) }
  expect((await call(me, getDashboard, { vars })).schedule_count).toBe(today.length)

  const recent: codes.Schedule[] = []
  for (let from = 0; from < 6; from += 2)
    recent.push(
      ...(await call(me, codes.mySchedulePage, { vars: { idCode: '', beginDate: iso(midnight), from, size: 2 } })),
    )
  const inOrder = titlesOf(recent)
  expect([inOrder.slice(0, 2).sort(), inOrder.slice(2)]).toEqual([
    ['出游', '盘点'],
    ['清晨', '明天'],
  ])
})

test.each([
  ['November', '2026-11-01T07:00:00Z', 25],
  ['March', '2027-03-14T08:00:00Z', 23],
])(
  'whole days keep their date in Los Angeles on the day in %s on which clocks are turned',
  async (_month, midnight, hours) => {
    const from = Date.parse(midnight)
    const day = (days: number) => iso(from + days * DAY).slice(0, 10)
    await add('出游', day(-2), { endDate: day(0) })
    await add('明天', day(1))
    const vars = { beginDate: iso(from), endDate: iso(from + hours * 3_600_000), ownerIdCode: '' }
    const found = await call(me, codes.getRepeatSchedules, { vars })
    expect(found.map(({ title }) => title).filter(title => title === '出游' || title === '明天')).toEqual(['出游'])
  },
)

test('in Los Angeles another time of day is one for all days too, and reminders name it', async () => {
  const HOUR = 3_600_000
  const behind = 8 * HOUR
  const list = async (from: number) => {
    const vars = { beginDate: iso(from), endDate: iso(from + DAY), ownerIdCode: '' }
    return (await call(me, codes.getRepeatSchedules, { vars })).filter(({ title }) => title === '站会')
  }
  const now = Date.now()
  await list(now - ((now - behind) % DAY))

  // 7 o'clock on Mondays and Wednesdays, an hour before the team's midnight
  const memo = await add('站会', '2027-03-01', { startTime: 1380, endTime: 1410 })
  const monday = Date.parse('2027-03-01T00:00:00Z') + behind
  const week = async () => {
    const days = await Promise.all([0, 1, 2, 3, 7, 9].map(days => list(monday + days * DAY)))
    return days.map(found => found.map(({ startTime }) => iso(Date.parse(startTime!) - behind).slice(11, 16)).join())
  }
  const rulesOf = async ({ idCode }: { idCode: string }) => {
    const object = contentOf(idCode)
    const [rules] = await call(me, codes.scheduleRules, { object, vars: object })
    return { object, rules: rules! }
  }
  const setRules = async (event: { idCode: string }, change: Partial<codes.ScheduleRules>) => {
    const { object, rules } = await rulesOf(event)
    await call(me, setTimeSection, { object, vars: { ...rules, ...change, _base: rules } })
  }
  await setRules(memo, { repeatUnit: 2, repeatDayList: [1, 3], remind: true })
  expect(await week()).toEqual(['07:00', '', '07:00', '', '07:00', '07:00'])
  const [wednesday] = await list(monday + 2 * DAY)
  const vars = { currentDate: wednesday!.scheduleContent!.startDate! }
  const day = (await call(me, codes.setRepeated, { object: wednesday!, vars })).main!
  await setRules(day, { startTime: 1350 })

  const object = contentOf(memo.idCode)
  const later = { ...object, startDate: '2027-03-02', endDate: '2027-03-02', startTime: 60, endTime: 90 }
  await call(me, codes.setScheduleContent, { object, vars: later })
  expect(await week()).toEqual(['09:00', '', '06:30', '', '09:00', '09:00'])

  // the phone turns weekdays with the time that it shows beside them, which for this day is still on the day before
  expect([(await rulesOf(day)).rules.repeatDayList, (await rulesOf(memo)).rules.repeatDayList]).toEqual([
    [1, 3],
    [2, 4],
  ])
  await setRules(day, { startDate: '2027-03-04', startTime: 0, repeatDayList: [2, 4] })
  expect(await week()).toEqual(['09:00', '', '08:00', '', '09:00', '09:00'])

  const due = monday + 7 * DAY + 9 * HOUR
  team.server.db.run('DELETE FROM remindedUntil')
  await sendDueReminders(team.server, due - 60_000)
  await sendDueReminders(team.server, due)
  const notices = team.server.db.all<{ title: string }>("SELECT title FROM notices WHERE title LIKE '日程提醒%站会'")
  expect(notices).toEqual([{ title: '日程提醒：09:00 站会' }])
})

test('a start at midnight stays one, however it was chosen, and what had no time gets none', async () => {
  const startDate = '2027-03-10'
  const timesOf = async (event: string) => {
    const object = contentOf(event)
    const { startTime, endTime } = await call(me, codes.getScheduleContent, { object, vars: object })
    return [startTime, endTime]
  }
  const memo = await add('守夜', startDate, { startTime: 0, endTime: 360 })
  expect(await timesOf(memo.idCode)).toEqual([0, 360])

  // forms that send moments mean a time
  const midnight = iso(Date.parse(`${startDate}T00:00+08:00`))
  const move = (moments: object, event = memo.idCode) =>
    call(me, codes.setSchedule, {
      object: { idCode: event.replace(/.*@/, `${codes.ScheduleClass.Schedule}@`) },
      vars: { title: '守夜', ...moments },
    })
  await move({ startTime: midnight, endTime: midnight })
  expect(await timesOf(memo.idCode)).toEqual([0, 0])
  await move({ startTime: midnight, endTime: iso(Date.parse(midnight) + DAY - 1) })
  expect(await timesOf(memo.idCode)).toEqual([-1, -1])
  await move({ startTime: midnight, endTime: iso(Date.parse(midnight) + DAY / 2) })
  expect(await timesOf(memo.idCode)).toEqual([-1, 720])

  const object = contentOf(memo.idCode)
  await call(me, setTimeSection, { object, vars: { startDate, startTime: 0, duration: 30 } } as never)
  const [rules] = await call(me, codes.scheduleRules, { object, vars: object })
  expect(rules).toMatchObject({ startTime: 0, endTime: 30, duration: 30 })
})
