import { DAY, dayOf, startOfDay } from '../../days'

const MORNING = 9 * 3_600_000

const rhythms = [
  { name: '每天', cron: '0 0 9 * * ?', fits: () => true },
  { name: '每周一', cron: '0 0 9 ? * MON', fits: (day: Date) => day.getUTCDay() === 1 },
  { name: '每月1日', cron: '0 0 9 1 * ?', fits: (day: Date) => day.getUTCDate() === 1 },
]
export const cronOptions = rhythms.map(({ name, cron }) => ({ name, cron }))

/** When the next report is due, by the team's own clock. Undefined for a rhythm that isn't on offer. */
export function nextReport(cron: string | undefined, after: number): number | undefined {
  const rhythm = rhythms.find(one => one.cron === cron)
  const today = startOfDay(dayOf(after)) + MORNING
  const mornings = Array.from({ length: 33 }, (_, days) => today + days * DAY)
  return mornings.find(time => time > after && rhythm?.fits(new Date(dayOf(time))))
}
