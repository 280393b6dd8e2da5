import { describe, expect, onTestFinished, test } from 'vitest'
import type { ScheduleDays } from '@/model/scheduleDays'
import type { Repeating } from '@/model/schedules'
import { byOwnClock, byTeamClock, ownDaysOf, timesOfOwn } from './teamClock'

function live(zone: string) {
  const { TZ } = process.env
  onTestFinished(() => void (TZ === undefined ? delete process.env.TZ : (process.env.TZ = TZ)))
  process.env.TZ = zone
}

/** "07-02 09:00" has a time, "07-02" none; the weekdays on which it repeats stand behind it. */
function days(text: string): ScheduleDays & Repeating {
  const [ends, weekdays] = text.split(' on ')
  const [start, end] = ends!.split(' to ').map(one => {
    const [date, clock] = one.split(' ')
    const [hours, minutes] = (clock ?? '').split(':').map(Number)
    return [date ? `2026-${date}` : '', clock ? hours! * 60 + minutes! : -1] as const
  })
  const repeats = weekdays && { repeatUnit: 2, repeatDayList: weekdays.split('').map(Number) }
  return { startDate: start![0], startTime: start![1], endDate: end![0], endTime: end![1], ...repeats }
}

describe.each(['America/Los_Angeles', 'Asia/Kolkata', 'Asia/Shanghai', 'Pacific/Auckland'])('in %s', zone => {
  test.each([
    '07-02 00:00 to 07-02 13:00 on 36',
    '07-02 07:55 to 07-02 07:55',
    '07-02 08:00 to 07-02 on 17',
    '07-02 23:00 to 07-03 01:00',
    '07-02 to 07-02 on 3',
    '07-02 to 07-04',
    '07-02 to 07-02 02:00 on 1',
    ' to 07-02 18:00',
    '07-02 09:00 to ',
    '12-31 20:00 to 12-31',
  ])('%s is shown as it was chosen', chosen => {
    live(zone)
    const own = days(chosen)
    const team = byTeamClock(own)
    expect(byOwnClock(team)).toEqual(own)
    // as moments they stand in the same order
    const { startTime, endTime } = timesOfOwn(own)
    expect(!startTime || !endTime || startTime <= endTime).toBe(true)
    const { startDate, startTime: from, endDate, endTime: to } = own
    expect(ownDaysOf({ startTime, endTime })).toEqual({ startDate, startTime: from, endDate, endTime: to })
  })
})

test.each([
  ['America/New_York', '07-02 09:00 to 07-02 13:00 on 17', '07-01 21:00 to 07-02 01:00 on 67'],
  ['America/New_York', '12-23 09:30 to 12-24', '12-22 20:30 to 12-23'],
  ['America/Los_Angeles', '12-23 to 12-23 on 3', '12-23 to 12-23 on 3'],
  ['Pacific/Auckland', '12-23 20:00 to 12-23 23:30 on 37', '12-24 01:00 to 12-24 04:30 on 14'],
])('%s has its own time for %s', (zone, team, own) => {
  live(zone)
  expect(byOwnClock(days(team))).toEqual(days(own))
})
