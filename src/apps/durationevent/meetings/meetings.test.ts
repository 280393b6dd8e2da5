import { expect, test } from 'vitest'
import { EventClass } from '@/model/eventClasses'
import type { ScheduleDays } from '@/model/scheduleDays'
import { ScheduleClass } from '@/model/schedules'
import { attendanceText, byStart, isOver } from './meetings'

test('meetings stand in their order, those without a time last', () => {
  const meetings = ['2027-05-02 09:00', null, '2027-05-01 10:00', undefined].map((startTime, n) => ({
    idCode: `${n}`,
    event: { idCode: '', startTime },
  }))
  expect(meetings.sort(byStart).map(({ idCode }) => idCode)).toEqual(['2', '0', '1', '3'])
})

test.each<[ScheduleDays | undefined, boolean]>([
  [{ startDate: '2027-05-01' }, true],
  [{ startDate: '2027-05-01', endDate: '2027-05-02' }, false],
  [{ startDate: '2027-05-02' }, false],
  [{ startDate: '' }, false],
  [undefined, false],
])('on 2 May, one on %o is over: %s', (scheduleContent, over) => {
  expect(isOver({ idCode: '', event: { idCode: '', scheduleContent } }, '2027-05-02')).toBe(over)
})

test.each([
  [undefined, ''],
  [[], '参加人数：0/0'],
  [[true], '待发送'],
  [[true, false, true], '参加人数：2/3'],
])('with %o in its calendars a meeting says "%s"', (taking, text) => {
  const auxes = taking?.map(takes => ({
    idCode: '',
    classCodes: [EventClass.Aux, ...(takes ? [ScheduleClass.Schedule] : [])],
  }))
  expect(attendanceText({ auxes })).toBe(text)
})
