// @vitest-environment jsdom
import { beforeEach, expect, test, vi } from 'vitest'
import { locator, NoPosition } from '@/kit/location'
import { permissions } from '@/kit/permissions'
import { fakeDevice, hearVoices } from '@/kit/testing'
import { getRecord } from '@/model/attendance'
import { actAs } from '@/services/testing'
import { offices } from '../../../server/demo/attendance'
import { workspaceId } from '../../../server/demo/people'
import { startTeam, type Name } from '../../../server/testTeam'
import { noonOn } from '../../../server/testClock'
import { askForLeave, quickClock } from './actions'

const opened = vi.hoisted((): unknown[] => [])
vi.mock('@/kit/pages', async original => ({
  ...(await original<object>()),
  navigateTo: async ({ options }: { options: { body: unknown } }) => opened.push(options.body),
}))

const team = startTeam()
const company = { idCode: workspaceId('山岚设计') }
const [office] = offices as [(typeof offices)[number]]
const today = (name: Name) => team.call(name, getRecord, { vars: { _tenant: company } })
const endOfWork = (minutes: number) => team.server.db.run('UPDATE attendanceGroups SET endsAt = ?', minutes)

const device = { asked: 0, position: { ...office } as { latitude: number; longitude: number } | null }
beforeEach(() => {
  noonOn(1)
  endOfWork(24 * 60)
  Object.assign(device, { asked: 0, position: { ...office } })
  fakeDevice(permissions, { system: 'web' })
  fakeDevice(locator, {
    locate: async () => {
      device.asked++
      if (!device.position) throw new NoPosition(true)
      return { ...device.position, name: '' }
    },
  })
})

test('nobody who didn’t ask for it is located', async () => {
  actAs(team, '周敏')
  await quickClock()
  expect([device.asked, (await today('周敏')).isClockIn]).toEqual([0, false])
})

test('away from the offices, or without a position, nothing happens', async () => {
  actAs(team, '孙浩然')
  device.position = { latitude: office.latitude + 0.01, longitude: office.longitude }
  await quickClock()
  device.position = null
  await quickClock()
  expect([device.asked, (await today('孙浩然')).isClockIn, opened]).toEqual([2, false, []])
})

test('who refused for good to be located hears nothing of it', async () => {
  actAs(team, '孙浩然')
  const heard = hearVoices()
  fakeDevice(permissions, { system: 'android', state: async () => 'denied' })
  await quickClock()
  expect([device.asked, heard.questions]).toEqual([0, []])
})

test('near an office the member is clocked in with a notice, and out after work', async () => {
  actAs(team, '孙浩然')
  const heard = hearVoices()
  await quickClock()
  expect(opened).toEqual([{ type: 'success', message: '已为您快速签到！', duration: 10_000 }])
  await quickClock()
  expect(await today('孙浩然')).toMatchObject({ isClockIn: true, isClockOut: false })
  endOfWork(12 * 60)
  await quickClock()
  expect([(await today('孙浩然')).isClockOut, heard.toasts]).toEqual([true, ['已为您快速签退！']])
})

test('leave needs a company with a template for it', async () => {
  actAs(team, '周敏')
  hearVoices()
  await expect(askForLeave()).rejects.toThrow('请指定公司')
  await expect(askForLeave({ vars: { tenant: { idCode: workspaceId('人力资源') } } })).rejects.toThrow('请设置请假模版')
})
