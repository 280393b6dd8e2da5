import dayjs from 'dayjs'
import { expect, onTestFinished, test } from 'vitest'
import { intervalTo, startOf, withDay, withEnd, withStart, type TimeSection } from './timeSection'

const iso = (text: string) => dayjs(text).toISOString()
const shown = ({ startTime, endTime }: Partial<TimeSection>) =>
  [startTime, endTime].map(time => dayjs(time).format('MM-DD HH:mm')).join(' to ')

test('a span lasts an hour until its end is chosen, and then keeps that', () => {
  const open: TimeSection = { idCode: '1', startTime: iso('2027-05-02 09:05'), endTime: null }
  expect(shown(withStart(open, startOf(open).hour(10).minute(0), true))).toBe('05-02 10:00 to 05-02 11:00')

  const followed = { ...open, ...withStart(open, startOf(open), true) }
  expect(shown(withStart(followed, startOf(open).hour(11), true))).toBe('05-02 11:05 to 05-02 12:05')

  const ended = { ...open, ...withEnd(open, 17 * 60) }
  expect(shown(ended)).toBe('05-02 09:05 to 05-02 17:00')
  expect(shown(withDay(ended, '2027-05-04', 9 * 60, false))).toBe('05-04 09:00 to 05-04 17:00')
  // a colleague chose it
  expect(shown(withStart(ended, startOf(ended).hour(10), true))).toBe('05-02 10:05 to 05-02 17:00')

  expect(intervalTo(ended, dayjs('2027-05-02 08:35'))).toBe(-30 * 60_000)
  expect(intervalTo(ended)).toBe(0)
})

test('a span begins and ends by the clock on the day on which summer time begins too', () => {
  const { TZ } = process.env
  onTestFinished(() => void (TZ === undefined ? delete process.env.TZ : (process.env.TZ = TZ)))
  process.env.TZ = 'America/New_York'
  const begun = withDay({ idCode: '1' }, '2027-03-14', 9 * 60, true)
  expect(shown(withEnd({ idCode: '1', ...begun }, 17 * 60))).toBe('03-14 09:00 to 03-14 17:00')
})
