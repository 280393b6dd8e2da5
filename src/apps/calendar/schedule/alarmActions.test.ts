// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { phoneCalendar, type CalendarEntry } from '@/kit/phoneCalendar'
import { fakeDevice } from '@/kit/testing'
import { EventClass } from '@/model/eventClasses'
import { actAs } from '@/services/testing'
import { demoId } from '../../../../server/demo/ids'
import { startTeam } from '../../../../server/testTeam'
import { readSetting, writeSetting, type TimeKind } from './alarmSettings'
import { deleteScheduleAlerm, updateScheduleAlerm } from '../actions'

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

test('a reminder that the phone refuses to move stays as it was', async () => {
  actAs(team, '周敏')
  phone(false)
  remember(1, 1)
  await expect(updateScheduleAlerm({ object, vars: { schedule: {} } })).rejects.toThrow('可能是权限被拒绝')
  expect(readSetting(object, 1)).toMatchObject({ alermId: 'old 1', alermTime: 1 })
})
