import { expect, onTestFinished, test } from 'vitest'
import { byOwnClock, byTeamClock } from './teamClock'

test('abroad a time is shown and set by the clock there, and a day as a whole keeps its date', () => {
  const { TZ } = process.env
  onTestFinished(() => void (TZ === undefined ? delete process.env.TZ : (process.env.TZ = TZ)))
  process.env.TZ = 'America/New_York'
  for (const [team, own] of [
    [
      { startDate: '2026-07-02', startTime: 540, endDate: '2026-07-02', endTime: 780 },
      { startDate: '2026-07-01', startTime: 1260, endDate: '2026-07-02', endTime: 60 },
    ],
    [
      { startDate: '2026-12-23', startTime: 570, endDate: '2026-12-24', endTime: -1 },
      { startDate: '2026-12-22', startTime: 1230, endDate: '2026-12-24', endTime: -1 },
    ],
    [
      { startDate: '', startTime: -1, endDate: '2026-12-24', endTime: -1 },
      { startDate: '', startTime: -1, endDate: '2026-12-24', endTime: -1 },
    ],
  ]) {
    expect(byOwnClock(team!)).toEqual(own)
    expect(byTeamClock(own!)).toEqual(team)
  }
})
