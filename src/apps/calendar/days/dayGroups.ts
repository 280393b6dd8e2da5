import { EventClass } from '@/model/eventClasses'
import { isClass } from '@/model/objects'
import { clockText } from '@/model/scheduleDays'
import { ScheduleClass, type Schedule } from '@/model/schedules'
import { byOwnClock } from '@/services/teamClock'

/** One schedule as it stands on one day. */
export interface ScheduleEntry {
  event: Schedule
  wholeDay?: boolean
  /** its first day, when it has another last one or none */
  isStart?: boolean
  isEnd?: boolean
  startTime?: string | null
  endTime?: string | null
  showTime?: string
  showEndTime?: string
  /** still to come */
  next?: boolean
  /** a signed copy that stands for its event */
  isContract?: boolean
  main?: Schedule['main']
}

export interface ScheduleDayGroup {
  dayGroupInfo: { dateStr: string }
  schedules: ScheduleEntry[]
}

export interface DayMark {
  date: string
  hasDelay: boolean
}

/** Tasks are due, and their beginning is nobody's appointment. */
const TASK = 'morvane.project.Task'

const isWhole = (minutes = -1) => minutes < 0

/**
 * The entries that a schedule has while a day is shown.
 *
 * | begins and ends      | entries                                                 |
 * |----------------------|---------------------------------------------------------|
 * | only begins          | its first day, unless it is a task                      |
 * | only ends            | its last day                                            |
 * | on the same day      | one with both times                                     |
 * | on two days          | the first or the last, if that is the shown day         |
 */
function entriesOf(event: Schedule, shownDay: string): [string, ScheduleEntry][] {
  const { startTime, endTime, scheduleContent = {} } = event
  const at = byOwnClock(scheduleContent)
  const { startDate, endDate } = at
  const start = { wholeDay: isWhole(at.startTime), startTime, showTime: clockText(at.startTime) }
  const end = { wholeDay: isWhole(at.endTime), endTime, showEndTime: clockText(at.endTime) }
  const starts: ScheduleEntry = { event, ...start, isStart: true }
  const ends: ScheduleEntry = { event, ...end, isEnd: true }
  if (startDate && !endDate) return isClass(event, TASK) ? [] : [[startDate, starts]]
  if (endDate && !startDate) return [[endDate, ends]]
  if (!startDate || !endDate) return []
  if (startDate === endDate) return [[startDate, { event, ...start, ...end, wholeDay: start.wholeDay && end.wholeDay }]]
  if (shownDay === startDate) return [[startDate, starts]]
  return shownDay === endDate ? [[endDate, ends]] : []
}

/** Signed copies come first and stand for the events that they were taken of. */
function withoutSources(entries: ScheduleEntry[]): ScheduleEntry[] {
  const copies = entries.filter(({ event }) => isClass(event, EventClass.Snapshot))
  const signed = new Set(copies.map(({ event }) => event.main?.source?.idCode))
  const others = entries.filter(
    ({ event }) => !isClass(event, EventClass.Snapshot) && !signed.has((event.main ?? event).idCode),
  )
  return [...copies.map(entry => ({ ...entry, isContract: true })), ...others]
}

/** Whole days first, then by the clock. */
function inOrder(one: ScheduleEntry, two: ScheduleEntry) {
  if (one.wholeDay || two.wholeDay) return Number(!!two.wholeDay) - Number(!!one.wholeDay)
  const timeOf = ({ showTime, showEndTime }: ScheduleEntry) => showTime || showEndTime || ''
  return timeOf(one).localeCompare(timeOf(two))
}

export function buildDayGroups(schedules: Schedule[], shownDay: string): ScheduleDayGroup[] {
  const days = new Map<string, ScheduleEntry[]>()
  for (const schedule of schedules) {
    for (const [day, entry] of entriesOf(schedule, shownDay)) days.set(day, [...(days.get(day) ?? []), entry])
  }
  return [...days]
    .sort(([one], [two]) => one.localeCompare(two))
    .map(([dateStr, entries]) => ({ dayGroupInfo: { dateStr }, schedules: withoutSources(entries).sort(inOrder) }))
}

/** The days that hold schedules. A day of signed copies alone has no mark. */
export function buildMarks(schedules: Schedule[]): DayMark[] {
  const days = new Map<string, Schedule[]>()
  for (const schedule of schedules) {
    const { startDate, endDate } = byOwnClock(schedule.scheduleContent ?? {})
    for (const day of new Set([startDate, endDate])) {
      if (day) days.set(day, [...(days.get(day) ?? []), schedule])
    }
  }
  return [...days].flatMap(([date, held]) => {
    if (held.every(schedule => isClass(schedule, EventClass.Snapshot))) return []
    return { date, hasDelay: held.some(schedule => isClass(schedule, ScheduleClass.Delayed)) }
  })
}
