import { clockOf, DAY } from '@/model/teamDays'

export { clockOf, DAY, dayOf, startOfDay } from '@/model/teamDays'

/** Midnight that begins the team's today, or a day further on. */
export function midnight(days = 0) {
  const now = Date.now()
  return now - clockOf(now) + days * DAY
}

/** So long somebody may come back to an editor that he has left open, also after a holiday. */
export const LEFT_OPEN = 10 * DAY
