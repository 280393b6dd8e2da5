import { onTestFinished, vi } from 'vitest'
import { DAY, dayOf, midnight } from './days'

/** Lets a test happen at noon on the next such day of the week, since work knows weekends. */
export function noonOn(weekday: number) {
  const today = new Date(`${dayOf(Date.now())}T00:00:00Z`).getUTCDay()
  vi.useFakeTimers({ toFake: ['Date'], now: midnight((weekday - today + 7) % 7) + DAY / 2 })
  onTestFinished(() => void vi.useRealTimers())
}
