import type { ScheduleDays } from './scheduleDays'

export const DAY = 86_400_000
const MINUTE = 60_000
/** The team works by China's clock, which is the same all year, wherever its server and its people are. */
const CHINA = 8 * 60 * MINUTE

/** "2026-11-18" */
export const dayOf = (time: number) => new Date(time + CHINA).toISOString().slice(0, 10)
export const startOfDay = (day: string) => Date.parse(`${day}T00:00:00Z`) - CHINA
/** Where a time stands in its day. */
export const clockOf = (time: number) => (((time + CHINA) % DAY) + DAY) % DAY

/** Days of the week, 1 Monday to 7, so many days later. */
export const weekdaysLater = (weekdays: number[], days: number) =>
  weekdays.map(day => ((((day - 1 + days) % 7) + 7) % 7) + 1).sort((one, two) => one - two)

export interface Span {
  start?: number
  end?: number
}

/** A day as a whole begins with its first moment and ends with its last one. */
export const isWholeStart = (start: number) => clockOf(start) === 0
export const isWholeEnd = (end: number) => clockOf(end) === DAY - 1

/** A time that somebody has chosen. At midnight it is kept a moment later, since whole days begin there. */
export const asChosen = (time: number) => (clockOf(time) ? time : time + 1)

/** When something is, as its days and minutes. An end without a time has -1. */
export function daysOfSpan({ start, end }: Span): Required<ScheduleDays> {
  const minutes = (at: number | undefined, isWhole: (at: number) => boolean) =>
    at === undefined || isWhole(at) ? -1 : Math.floor(clockOf(at) / MINUTE)
  return {
    startDate: start === undefined ? '' : dayOf(start),
    endDate: end === undefined ? '' : dayOf(end),
    startTime: minutes(start, isWholeStart),
    endTime: minutes(end, isWholeEnd),
  }
}

export function spanOfDays({ startDate, startTime, endDate, endTime }: ScheduleDays): Span {
  const at = (day: string | undefined, minutes: number | undefined, whole: number) => {
    if (!day) return undefined
    return startOfDay(day) + ((minutes ?? -1) < 0 ? whole : minutes! * MINUTE || 1)
  }
  return { start: at(startDate, startTime, 0), end: at(endDate, endTime, DAY - 1) }
}
