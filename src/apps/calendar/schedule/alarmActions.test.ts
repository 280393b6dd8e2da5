// @vitest-environment jsdom
import dayjs from 'dayjs'
import { expect, onTestFinished, test, vi } from 'vitest'
import { tellDeleted } from '@/event/tellDeleted'
import { phoneCalendar, type CalendarEntry } from '@/kit/phoneCalendar'
import { fakeDevice } from '@/kit/testing'
import { EventClass } from '@/model/eventClasses'
import type { ObjectRecord } from '@/model/objects'
import { getRepeatSchedules, setSchedule } from '@/model/schedules'
import { AlermManage } from '@/services/alermManage'
import { DC } from '@/services/dc'
import { logout, signOut } from '@/services/session'
import { actAs } from '@/services/testing'
import { demoId } from '../../../../server/demo/ids'
import { startTeam } from '../../../../server/testTeam'
import { readSetting, remindedOf, writeSetting, type TimeKind } from './alarmSettings'
import { deleteScheduleAlerm, updateScheduleAlerm } from '../actions'

// nobody draws the login page
vi.mock(import('@/kit/pages'), async load => ({ ...(await load()), reLaunch: vi.fn() }))

const team = startTeam()
const object = { idCode: demoId(EventClass.Event, '城南门店现场走查'), title: '现场走查\n带图纸' }
const HOUR = 3_600_000
const eventTimes = () =>
  team.server.db.get<{ startTime: string; endTime: string }>(
    'SELECT startTime, endTime FROM events WHERE idCode = ?',
    object.idCode,
  )!

function phone(allows = true) {
  const entries = new Map<string, CalendarEntry>()
  fakeDevice(phoneCalendar, {
    add: async entry => {
      if (!allows) throw new Error('refused')
      const id = `entry ${entry.time}`
      entries.set(id, entry)
      return id
    },
    remove: async id => void entries.delete(id),
  })
  return entries
}
const remember = (kind: TimeKind, time: number) =>
  writeSetting(object, kind, { alermId: `old ${kind}`, alermTime: time, alermAhead: 30, alermText: '' })

test('both reminders follow the event, and go with it', async () => {
  actAs(team, '周敏')
  const entries = phone()
  expect(await updateScheduleAlerm({ object, vars: { schedule: {} } })).toBeNull()

  const { startTime, endTime } = eventTimes()
  remember(1, Date.parse(startTime) - HOUR)
  remember(2, Date.parse(endTime))
  await updateScheduleAlerm({ object, vars: { schedule: {} } })
  // the end hasn't moved, so its entry is left alone
  expect([...entries.values()]).toEqual([
    { title: '现场走查', notes: '来源：Vantrel', time: Date.parse(startTime), ahead: 30 },
  ])
  expect(readSetting(object, 1)).toMatchObject({ alermId: [...entries.keys()][0], alermTime: Date.parse(startTime) })

  const removed = vi.spyOn(phoneCalendar, 'remove')
  await deleteScheduleAlerm({ object })
  expect(removed.mock.calls.flat()).toEqual([`entry ${Date.parse(startTime)}`, 'old 2'])
  expect([readSetting(object, 1), readSetting(object, 2)]).toEqual([null, null])
})

test('a task that was deleted anywhere, such as in its list, rings no more', async () => {
  actAs(team, '周敏')
  phone()
  remember(1, Date.parse(eventTimes().startTime))
  tellDeleted(object)
  await expect.poll(() => readSetting(object, 1)).toBeNull()
})

test('asked for again on a slow line, it still has one entry', async () => {
  actAs(team, '周敏')
  phone()
  const added = vi.spyOn(phoneCalendar, 'add')
  remember(1, Date.parse(eventTimes().startTime) - HOUR)
  const follow = () => updateScheduleAlerm({ object, vars: { schedule: {} } })
  await Promise.all([follow(), follow(), follow()])
  expect(added).toHaveBeenCalledOnce()
})

test('a reminder that the phone refuses to move stays as it was', async () => {
  actAs(team, '周敏')
  phone(false)
  remember(1, 1)
  await expect(updateScheduleAlerm({ object, vars: { schedule: {} } })).rejects.toThrow('可能是权限被拒绝')
  expect(readSetting(object, 1)).toMatchObject({ alermId: 'old 1', alermTime: 1 })
})

test('a date of one’s own about an event has a reminder of its own', async () => {
  const day = dayjs('2027-03-10')
  const at = (hour: number) => day.hour(hour).toISOString()
  const plan = (startTime: string, date: object = object) =>
    team.call('周敏', setSchedule, { object: date as never, vars: { title: '看图纸', startTime, endTime: startTime } })
  await plan(at(9))
  await plan(at(15))
  const vars = { beginDate: day.toISOString(), endDate: day.add(1, 'day').toISOString(), ownerIdCode: '' }
  const found = await team.call('周敏', getRepeatSchedules, { vars })
  const [first, second] = found.filter(({ title }) => title === '看图纸').map(remindedOf) as [
    ObjectRecord,
    ObjectRecord,
  ]
  actAs(team, '周敏')
  const entries = phone()
  writeSetting(first, 1, { alermId: 'old', alermTime: Date.parse(at(9)), alermAhead: 0 })
  expect(readSetting(second, 1)).toBeNull()
  await plan(at(10), first)
  await updateScheduleAlerm({ object: first, vars: { schedule: {} } })
  expect([...entries.values()]).toMatchObject([{ title: '看图纸', time: Date.parse(at(10)) }])
})

test('a reminder in a browser waits for whoever was signed out by his phone, and tells nobody else', async () => {
  const shown = vi.fn()
  const allow = { permission: 'granted', requestPermission: async () => 'granted' }
  vi.stubGlobal(
    'Notification',
    Object.assign(
      class {
        constructor(title: string) {
          shown(title)
        }
      },
      allow,
    ),
  )
  onTestFinished(() => void vi.unstubAllGlobals())
  const remind = () => phoneCalendar.remindNow(DC.getSubject().idCode)
  const set = async (title: string) => {
    const request = { alermTime: Date.now(), alermAhead: 0, title }
    await AlermManage.setSystemAlerm(request)
    writeSetting(object, 1, request)
  }
  actAs(team, '周敏')
  await set('现场走查')
  await signOut()
  actAs(team, '李晓明')
  await set('看图纸')
  remind()
  expect(shown.mock.calls).toEqual([['看图纸']])
  await logout()
  actAs(team, '周敏')
  expect(readSetting(object, 1)).toMatchObject({ title: '现场走查' })
  remind()
  expect(shown).toHaveBeenLastCalledWith('现场走查')

  await set('现场走查')
  await logout()
  actAs(team, '周敏')
  remind()
  expect([readSetting(object, 1), shown.mock.calls.length]).toEqual([null, 2])
})
