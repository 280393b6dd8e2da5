import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import type { AttendanceRecord } from '@/model/attendance'
import { AttendanceGeo } from './attendanceGeo'

const { getDistances, getLastestOffice, isInRange, getOperInfo } = AttendanceGeo
/** a degree of latitude in metres */
const DEGREE = 111_194.93

test('distances follow the globe', () => {
  expect(getDistances(31.2, 121.5, 31.2, 121.5)).toBe(0)
  expect(getDistances(0, 0, 0, 1)).toBeCloseTo(DEGREE, 0)
  expect(getDistances(60, 0, 60, 1)).toBeCloseTo(DEGREE / 2, -2)
})

const place = (latitude: number) => ({ latitude, longitude: 121.5 })
const office = { ...place(31), radius: 100 }

test('the nearest office counts, of equally near ones the first, and without a position the first of all', () => {
  const [south, north] = [
    { ...place(30.9), radius: 1 },
    { ...place(31.1), radius: 1 },
  ]
  expect(getLastestOffice([south, north], place(31.05))).toBe(north)
  expect(getLastestOffice([south, { ...south }], place(31))).toBe(south)
  expect(getLastestOffice([south, north], null)).toBe(south)
  expect(getLastestOffice([], place(31))).toBeNull()
})

test('the radius itself is still in range', () => {
  const position = place(31.001)
  const radius = getDistances(31, 121.5, position.latitude, position.longitude)
  expect(isInRange({ ...office, radius }, position)).toBe(true)
  expect(isInRange({ ...office, radius: radius - 0.001 }, position)).toBe(false)
  expect(isInRange({ ...office, radius: 0 }, office)).toBe(true)
  expect(isInRange(office, null)).toBe(false)
})

const [near, far] = [place(31), place(32)]
const needed = { groupMember: { memberOf: { offices: [office] } } }
const operation = (record: Partial<AttendanceRecord> | null, position: typeof near | null, checksRange = true) => {
  const { description, disabled, kind, title } = getOperInfo(record as AttendanceRecord, position, office, checksRange)
  return [description, title, kind, disabled]
}

test.each([
  ['no record', null, near, true, ['不需要考勤打卡', undefined, undefined, true]],
  ['no attendance needed', { canClockIn: true }, near, true, ['不需要考勤打卡', undefined, undefined, true]],
  ['too far', { ...needed, canClockOut: true }, far, true, ['不在考勤范围内', undefined, 'in', true]],
  ['too far, outside', { ...needed, canClockIn: true }, far, false, ['等待签到', '签到', 'in', false]],
  ['no position', { ...needed, canClockIn: true }, null, true, ['等待签到', '签到', 'in', false]],
  ['both allowed', { ...needed, canClockIn: true, canClockOut: true }, near, true, ['等待签退', '签退', 'out', false]],
  ['neither allowed', needed, near, true, ['考勤', undefined, 'in', true]],
])('the clock button with %s', (_case, record, position, checksRange, expected) => {
  expect(operation(record, position, checksRange)).toEqual(expected)
})

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

test('the clock runs as the server’s does', () => {
  expect(AttendanceGeo.serverNow().getTime()).toBeNaN()
  AttendanceGeo.fixAsServerDate(new Date(), new Date(Date.now() + 300_000).toISOString())
  vi.advanceTimersByTime(1000)
  expect(AttendanceGeo.serverNow().getTime() - Date.now()).toBe(300_000)
  AttendanceGeo.fixAsServerDate(new Date())
  expect(AttendanceGeo.serverNow().getTime()).toBe(Date.now())
})
