import { clockOf, DAY, dayOf, isWholeEnd, isWholeStart, startOfDay, type Span } from '@/model/teamDays'
import { refuse } from '../../answers'

/** From one time until before another, by a clock that may be ahead of the team's, or behind it. */
export interface Stretch {
  from: number
  to: number
  ahead?: number
}

export const EVER = Date.parse('9999-01-01T00:00:00Z')

/** No clock is further behind the team's. */
const FURTHEST = 18 * 3_600_000

/**
 * A phone asks from one of its midnights on, and so tells by which clock its days go. Some ask until the last moment of a day
 * and mean all of it.
 */
export function stretchFrom(begin: string, end?: string): Stretch {
  const [from, last] = [Date.parse(begin), end ? Date.parse(end) : EVER]
  if (Number.isNaN(from) || Number.isNaN(last)) refuse('时间不正确')
  const behind = clockOf(from)
  return { from, to: last % 1000 === 999 ? last + 1 : last, ahead: behind > FURTHEST ? DAY - behind : -behind }
}

/** How much later the day of a time is by another clock. */
const turnOf = (at: number, ahead: number) => startOfDay(dayOf(at + ahead)) - startOfDay(dayOf(at))

const hasTime = (at: number | undefined, isWhole: (at: number) => boolean) => at !== undefined && !isWhole(at)

/** The same for the days of something. Whole ones have the same date everywhere. */
export function turnBy({ start, end }: Span, ahead: number) {
  if (hasTime(start, isWholeStart)) return turnOf(start!, ahead)
  return hasTime(end, isWholeEnd) ? turnOf(end!, ahead) : 0
}

/**
 * Where something stands by another clock. A day as a whole has the same date everywhere, and an end without a time stays as
 * many days away from the other one.
 */
export function spanBy(span: Span, ahead = 0): Span {
  const { start, end } = span
  if (!ahead) return span
  const [isTimed, isTimedEnd] = [hasTime(start, isWholeStart), hasTime(end, isWholeEnd)]
  const along = (at?: number, other?: number) => at && at - ahead + (other ? turnOf(other, ahead) : 0)
  return {
    start: isTimed ? start : along(start, isTimedEnd ? end : undefined),
    end: isTimedEnd ? end : along(end, isTimed ? start : undefined),
  }
}

/** Abroad whole days count by their noon: in the night clocks are turned, and a day has 23 hours or 25. */
export function isWithin(span: Span, { from, to, ahead = 0 }: Stretch) {
  const { start, end } = spanBy(span, ahead)
  const noon = ahead && DAY / 2
  const isIn = (at = -Infinity) => at >= from && at < to
  return (
    isIn(start && start + (hasTime(span.start, isWholeStart) ? 0 : noon)) ||
    isIn(end && end - (hasTime(span.end, isWholeEnd) ? 0 : noon))
  )
}
