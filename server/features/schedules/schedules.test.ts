import { expect, test } from 'vitest'
import { EventClass } from '@/model/eventClasses'
import { deleteContent, deleteEvent, setEventTitle } from '@/model/eventCodes'
import { eventListUnfinished } from '@/model/home'
import { addEventMembers, removeEventMembers } from '@/model/members'
import { isClass } from '@/model/objects'
import * as codes from '@/model/schedules'
import { DAY, midnight } from '../../days'
import { demoId } from '../../demo/ids'
import { personId } from '../../demo/people'
import { startTeam, type Name } from '../../testTeam'
import { sendDueReminders } from '../chat/reminders'

const team = startTeam()
const { call } = team
const iso = (time: number) => new Date(time).toISOString()
const event = (title: string) => ({ idCode: demoId(EventClass.Event, title) })

const dayFor = (name: Name, days = 0) =>
  call(name, codes.getRepeatSchedules, {
    vars: { beginDate: iso(midnight(days)), endDate: iso(midnight(days + 1)), ownerIdCode: personId('周敏') },
  })
const find = async (name: Name, title: string, days = 0) => (await dayFor(name, days)).find(one => one.title === title)
const set = (name: Name, object: object, vars: codes.ScheduleVars) => call(name, codes.setSchedule, { object, vars })

test('a day holds its people’s dates, with those that get in each other’s way', async () => {
  const [visit, printer] = [
    await find('周敏', '城南门店现场走查'),
    await find('周敏', '与印厂核对邀请函交期和烫金工艺'),
  ]
  expect([visit!.conflict, printer!.conflict]).toEqual([{ idCode: printer!.idCode }, { idCode: visit!.idCode }])
  // whoever the variables name, it is the session's calendar
  expect(await find('李晓明', '与印厂核对邀请函交期和烫金工艺')).toBeUndefined()
  expect((await find('周敏', '团队出游', 3))!.wholeDay).toBe(true)
})

test('nobody knows how long a date without an end keeps him busy', async () => {
  const at = (hour: number) => new Date(midnight(5) + hour * 3_600_000).toISOString()
  const startDate = at(12).slice(0, 10)
  const conflicts = async () => (await dayFor('孙浩然', 5)).flatMap(({ title, conflict }) => conflict?.idCode && title)
  const memos = await Promise.all(
    ['九点开始', '午后', '早会'].map(async title => {
      const memo = await call('孙浩然', codes.newMemo, { vars: { startDate } })
      await call('孙浩然', setEventTitle, { object: { ...memo, title } })
      return memo
    }),
  )
  const setTime = async ({ idCode }: { idCode: string }, startTime: number, endTime: number) => {
    const { content } = team.server.db.get<{ content: string }>(
      'SELECT content FROM contentLinks WHERE event = ?',
      idCode,
    )!
    const object = { idCode: content }
    await call('孙浩然', codes.setScheduleContent, {
      object,
      vars: { ...object, startDate, endDate: startDate, startTime, endTime },
    })
    return (await call('孙浩然', codes.getScheduleContent, { object, vars: object })).conflict
  }
  expect(await setTime(memos[0]!, 540, -1)).toEqual({ conflict: false, remarks: [] })
  expect(await setTime(memos[1]!, 840, 900)).toEqual({ conflict: false, remarks: [] })
  expect((await conflicts()).filter(Boolean)).toEqual([])
  expect(await setTime(memos[2]!, 525, 570)).toEqual({
    conflict: true,
    remarks: [{ date: startDate, remark: '九点开始' }],
  })
  expect((await conflicts()).filter(Boolean)).toEqual(['早会', '九点开始'])
})

test('what goes on over midnight, which comes at noon elsewhere, is in the way of what begins after it', async () => {
  const at = (hour: number) => iso(midnight(5) + hour * 3_600_000)
  const plan = (title: string, from: number, to: number) =>
    call('孙浩然', codes.setSchedule, { object: null, vars: { title, startTime: at(from), endTime: at(to) } } as never)
  expect(await plan('午饭', 24.5, 25)).toBeNull()
  const said = (title: string) => ({ showMessage: `已保存。与“${title}”的时间冲突` })
  expect(await plan('评审', 23, 25)).toEqual(said('午饭'))
  const vars = { title: '看预算', startTime: at(24.5), endTime: at(24.6) }
  expect(await call('孙浩然', codes.setSchedule, { object: event('城南门店翻新'), vars })).toEqual(said('评审'))
})

test('a repeating date stands on its weekdays, and gets a record of its own once for a day', async () => {
  const title = '设计组站会'
  const week = await Promise.all([0, 1, 2, 3, 4, 5, 6].map(days => find('周敏', title, days)))
  const weekdays = [0, 1, 2, 3, 4, 5, 6].map(days => new Date(midnight(days) + DAY / 2).getUTCDay() % 6 > 0)
  expect(week.map(Boolean)).toEqual(weekdays)

  const days = weekdays.lastIndexOf(true)
  const date = week[days]!.scheduleContent!.startDate!
  const open = (currentDate: string) =>
    call('李晓明', codes.setRepeated, { object: { idCode: week[days]!.idCode }, vars: { currentDate } })
  const made = await open(date)
  expect((await open(date)).idCode).toBe(made.idCode)
  expect((await dayFor('周敏', days)).filter(one => one.title === title).map(({ idCode }) => idCode)).toEqual([
    made.idCode,
  ])

  // a look at it puts no second one into everybody's lists; a change does
  const listed = async () => {
    const events = await call('周敏', eventListUnfinished, { vars: { idCode: '' } })
    return events.some(({ main }) => main.idCode === made.main!.idCode)
  }
  expect(await listed()).toBe(false)
  // nor does what he does for himself
  await call('李晓明', codes.acceptSchedule, { object: made.main!, vars: made.main! })
  expect(await listed()).toBe(false)
  await call('王雨桐', setEventTitle, { object: { ...made.main!, title } })
  expect(await listed()).toBe(true)
  const saturday = weekdays.indexOf(false)
  const free = new Date(midnight(saturday) + DAY / 2).toISOString().slice(0, 10)
  await expect(open(free)).rejects.toThrow('这一天没有此日程')
})

test('a date for an event goes out of sight with the event', async () => {
  const object = event('2027 年度预算')
  const members = [{ user: { idCode: personId('赵一帆') } }]
  await call('周敏', addEventMembers, { object, vars: { members } })
  await set('赵一帆', object, { title: '看预算', startTime: iso(midnight() + DAY / 2) })
  expect((await find('赵一帆', '看预算'))!.creator!.name).toBe('赵一帆')
  await call('周敏', removeEventMembers, { object, vars: { members } })
  expect(await find('赵一帆', '看预算')).toBeUndefined()
})

test('a date stands in the calendar of each who takes part by now, on the day that it has by now', async () => {
  const title = '与印厂核对邀请函交期和烫金工艺'
  const { main, startTime, endTime } = (await find('周敏', title))!
  const members = [{ user: { idCode: personId('林可欣') } }]
  const days = async () => Promise.all([0, 1].map(async day => !!(await find('林可欣', title, day))))
  expect(await days()).toEqual([false, false])
  await call('周敏', addEventMembers, { object: main!, vars: { members } })
  expect(await days()).toEqual([true, false])
  const later = (time?: string | null) => iso(Date.parse(time!) + DAY)
  await set('周敏', (await find('周敏', title))!, { title, startTime: later(startTime), endTime: later(endTime) })
  expect(await days()).toEqual([false, true])
  await call('周敏', removeEventMembers, { object: main!, vars: { members } })
  expect(await days()).toEqual([false, false])
})

test('time and name of a shared date change with the right to, a reminder for oneself', async () => {
  const visit = (await find('周敏', '城南门店现场走查'))!
  const { title, startTime, endTime } = visit
  await set('周敏', visit, { title, startTime, endTime, remind: true, interval: -900_000 })
  expect(await find('周敏', title!)).toMatchObject({ remind: true, interval: -900_000 })
  expect(await find('李晓明', title!)).toMatchObject({ remind: false })
  await expect(set('周敏', visit, { title: '改名', startTime, endTime })).rejects.toThrow('没有权限修改此事项')
  await expect(call('周敏', codes.delSchedule, { object: visit })).rejects.toThrow('没有权限修改此事项')

  const later = iso(Date.parse(startTime!) + 600_000)
  await set('李晓明', visit, { title, startTime: later, endTime })
  expect((await find('周敏', title!))!.startTime).toBe(later)
})

test('a date is put into the calendars of members only, and each deletes his own', async () => {
  const object = event('城南门店翻新')
  const [startTime, endTime] = [iso(midnight(5) + 36_000_000), iso(midnight(5) + 39_600_000)]
  const push = (...names: Name[]) =>
    call('李晓明', codes.bulkSetSchedule, {
      object,
      vars: { title: '验收', startTime, endTime, ownerList: names.map(name => ({ user: { idCode: personId(name) } })) },
    })
  await expect(push('周敏', '何佳怡')).rejects.toThrow('只能推送给事项的成员')
  await push('周敏', '赵一帆')
  const mine = (await find('周敏', '验收', 5))!
  expect([mine.main!.title, mine.creator!.name]).toEqual(['验收', '李晓明'])
  await expect(call('赵一帆', codes.delSchedule, { object: mine })).rejects.toThrow()
  await call('周敏', codes.delSchedule, { object: mine })
  expect(await find('周敏', '验收', 5)).toBeUndefined()
  expect(await find('赵一帆', '验收', 5)).toBeDefined()
})

test('somebody plans several dates for one event, and changes or deletes one of them', async () => {
  const at = (hour: number) => iso(midnight(5) + hour * 3_600_000)
  const plan = (title: string, hour: number, object: object = event('2027 年度预算')) =>
    set('周敏', object, { title, startTime: at(hour), endTime: at(hour) })
  const planned = async () => {
    const found = await dayFor('周敏', 5)
    return found.flatMap(({ title, startTime }) => (title?.startsWith('看预算') ? [title, startTime] : []))
  }
  await plan('看预算', 9)
  await plan('看预算 2', 10)
  expect(await planned()).toEqual(['看预算', at(9), '看预算 2', at(10)])
  await plan('看预算 2', 15, (await find('周敏', '看预算 2', 5))!)
  await call('周敏', codes.delSchedule, { object: (await find('周敏', '看预算', 5))! })
  expect(await planned()).toEqual(['看预算 2', at(15)])
})

test('a date that somebody plans for what repeats is one of his own, and reminds him', async () => {
  const [standup, startTime] = [event('设计组站会'), iso(midnight(5) + 28_800_000)]
  await set('周敏', standup, { title: '准备站会', startTime, endTime: startTime, remind: true })
  const planned = (await find('周敏', '准备站会', 5))!
  expect(isClass(planned, codes.ScheduleClass.Repeat)).toBe(false)
  await sendDueReminders(team.server, Date.parse(startTime) - 60_000)
  await sendDueReminders(team.server, Date.parse(startTime))
  const told = "SELECT relatedTos ->> '$[0].idCode' AS idCode FROM notices WHERE title LIKE '日程提醒%准备站会'"
  expect(team.server.db.all(told)).toEqual([standup])
})

test('a new date stands on its day until it, or only its time, is deleted', async () => {
  const startDate = new Date(midnight(2) + DAY / 2).toISOString().slice(0, 10)
  const make = () => call('王雨桐', codes.newMemo, { vars: { startDate } })
  const [whole, timeless] = [await make(), await make()]
  const onDay = async () => {
    const ids = (await dayFor('王雨桐', 2)).map(({ main }) => main!.idCode)
    return [whole, timeless].map(({ idCode }) => ids.includes(idCode))
  }
  expect(await onDay()).toEqual([true, true])
  await call('王雨桐', deleteEvent, { object: whole })
  expect(await onDay()).toEqual([false, true])
  const find = 'SELECT idCode FROM contentLinks WHERE event = ?'
  await call('王雨桐', deleteContent, { object: team.server.db.get<{ idCode: string }>(find, timeless.idCode)! })
  expect(await onDay()).toEqual([false, false])
})

test('a reminder comes once, at its time, and not for what is done', async () => {
  const heard = () =>
    team.server.db
      .all<{ user: string; title: string }>("SELECT user, title FROM notices WHERE title LIKE '日程提醒%'")
      .map(row => [row.user, row.title])
  const { title, startTime, endTime, ...printer } = (await find('周敏', '与印厂核对邀请函交期和烫金工艺'))!
  await set('周敏', printer, { title, startTime, endTime, remind: true, interval: -900_000 })
  const due = Date.parse(startTime!) - 900_000
  await sendDueReminders(team.server, due - 60_000)
  expect(heard()).toEqual([])
  await sendDueReminders(team.server, due)
  await sendDueReminders(team.server, due + 60_000)
  expect(heard()).toEqual([[personId('周敏'), `日程提醒：15:00 ${title}`]])

  // a server that ended meanwhile goes on with those whose turn hadn't come
  for (const [reached, told] of [
    [personId('周敏'), 1],
    ['', 2],
  ] as const) {
    team.server.db.run('UPDATE remindedUntil SET time = ?, next = ?, user = ?', due - 60_000, due, reached)
    await sendDueReminders(team.server, due + 120_000)
    expect(heard()).toHaveLength(told)
  }

  // who is reminded of one day finds that day behind the notice
  const standup = event('设计组站会')
  team.server.db.insert('eventReminders', { user: personId('李晓明'), event: standup.idCode, interval: 0 })
  const weekday = [3, 4, 5].find(days => new Date(midnight(days) + DAY / 2).getUTCDay() % 6 > 0)!
  await sendDueReminders(team.server, midnight(weekday) + 11 * 3_600_000)
  const { relatedTos } = team.server.db.get<{ relatedTos: string }>(
    "SELECT relatedTos FROM notices WHERE title LIKE '日程提醒%设计组站会'",
  )!
  const [{ idCode }] = JSON.parse(relatedTos) as [{ idCode: string }]
  expect(await find('李晓明', '设计组站会', weekday)).toMatchObject({ main: { idCode } })
})

test('whoever changes the words of a date leaves its time where a colleague has moved it', async () => {
  const found = (await find('李晓明', '城南门店现场走查'))!
  const vars = (startTime: string, endTime: string) => ({ title: found.title, startTime, endTime, remind: false })
  const [known, moved] = [
    vars(found.startTime!, found.endTime!),
    vars(iso(midnight(1) + 3_600_000), iso(midnight(1) + 7_200_000)),
  ]
  await set('李晓明', found, moved)
  await set('李晓明', found, { ...known, title: '城南门店验收', _base: known } as codes.ScheduleVars)
  expect(await find('李晓明', '城南门店验收', 1)).toMatchObject({ startTime: moved.startTime, endTime: moved.endTime })
})

test('the next dates go on for as long as something repeats, and end with the last of the others', async () => {
  const [title, startDate] = ['生日', iso(midnight(3) + DAY / 2).slice(0, 10)]
  const pages = async (name: Name) => {
    const found: codes.Schedule[] = []
    for (let from = 0; from < 60; from += 20) {
      const vars = { idCode: '', beginDate: iso(midnight()), from, size: 20 }
      found.push(...(await call(name, codes.mySchedulePage, { vars })))
    }
    return found.filter(one => one.title === title).map(one => one.scheduleContent!.startDate)
  }
  const memo = await call('何佳怡', codes.newMemo, { vars: { startDate } })
  await call('何佳怡', setEventTitle, { object: { ...memo, title } })
  expect(await pages('何佳怡')).toEqual([startDate])
  team.server.db.run('UPDATE events SET repeatRule = ? WHERE idCode = ?', '{"unit":4}', memo.idCode)
  const [year, day] = [Number(startDate.slice(0, 4)), startDate.slice(4)]
  const found = await pages('何佳怡')
  expect(found.length).toBeGreaterThan(20)
  expect(found).toEqual(found.map((_, years) => `${year + years}${day}`))
})
