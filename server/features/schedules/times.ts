import { changedFields } from '@/model/based'
import { ContentClass } from '@/model/eventClasses'
import type { ScheduleDays } from '@/model/scheduleDays'
import { asChosen, isWholeEnd, isWholeStart, spanOfDays } from '@/model/teamDays'
import { refuse } from '../../answers'
import type { TeamServer } from '../../teamServer'
import { refuseAgreed } from '../events/locks'
import { iso } from '../events/records'
import type { ContentRow, EventRow } from '../events/tables'
import { addContent } from '../events/write'

/** Others can't be moved by a day, and would stop every calendar that they stand in. */
export const isInCalendar = (time: string) => /^\d{4}-/.test(time)

const timeOf = (value: unknown) => {
  if (!value) return null
  const time = new Date(String(value))
  return Number.isNaN(time.getTime()) || !isInCalendar(time.toISOString()) ? refuse('时间不正确') : time.toISOString()
}

export interface Times {
  startTime: string | null
  endTime: string | null
}

export const anyTimesOf = (vars: { startTime?: unknown; endTime?: unknown }): Times => ({
  startTime: timeOf(vars.startTime),
  endTime: timeOf(vars.endTime),
})

function inOrder(times: Times): Times {
  const { startTime, endTime } = times
  return startTime && endTime && endTime < startTime ? refuse('结束时间不能早于开始时间') : times
}

export function timesOfDays(days: ScheduleDays): Times {
  const { start, end } = spanOfDays(days)
  if (Number.isNaN(start) || Number.isNaN(end)) refuse('日期不正确')
  return inOrder({ startTime: start === undefined ? null : iso(start), endTime: end === undefined ? null : iso(end) })
}

const chosen = (time: string | null) => time && iso(asChosen(Date.parse(time)))
const isMidnight = (time?: string | null) => !!time && isWholeStart(Date.parse(time))
export const chosenTimes = ({ startTime, endTime }: Times): Times => ({
  startTime: chosen(startTime),
  endTime: chosen(endTime),
})

/** A form that sends moments means a time, unless something takes whole days, or began without a time before. */
export function timesOf(vars: Parameters<typeof anyTimesOf>[0], before?: Partial<Times>): Times {
  const times = anyTimesOf(vars)
  const { startTime, endTime } = times
  const isWhole = isMidnight(startTime) && !!endTime && isWholeEnd(Date.parse(endTime))
  const isOpen = isMidnight(startTime) && isMidnight(before?.startTime)
  return inOrder(isWhole || isOpen ? times : chosenTimes(times))
}

/** What is stored, with the ends that the user has moved since his page loaded them. */
export function movedTimes({ startTime, endTime }: Times, wanted: Times, base?: Times): Times {
  const moved = { startTime, endTime, ...changedFields(wanted, base) }
  // where two people moved an end each past the other, the last one has his way
  return moved.startTime && moved.endTime && moved.endTime < moved.startTime ? wanted : moved
}

/** An event's time stands in its schedule content, and beside its title for the lists. */
export function setEventTimes(server: TeamServer, event: EventRow, { startTime, endTime }: Times) {
  const { db } = server
  refuseAgreed(server, event)
  if ([startTime, endTime].some(time => time && !isInCalendar(time))) refuse('时间不正确')
  db.transaction(() => {
    db.run('UPDATE events SET startTime = ?, endTime = ? WHERE idCode = ?', startTime, endTime, event.idCode)
    const links = db.all<ContentRow>(
      'SELECT * FROM contentLinks WHERE event = ? AND kind = ?',
      event.idCode,
      ContentClass.Schedule,
    )
    for (const { idCode, data } of links) {
      const changed = JSON.stringify({ ...(JSON.parse(data) as object), startTime, endTime })
      db.run('UPDATE contentLinks SET data = ? WHERE idCode = ?', changed, idCode)
    }
  })
}

/** Gives a new event the content in which its members see and change its time. */
export const addTimes = (server: TeamServer, { idCode, creator, startTime, endTime, createTime }: EventRow) =>
  addContent(server, {
    event: idCode,
    kind: ContentClass.Schedule,
    creator,
    data: { startTime, endTime },
    time: createTime,
  })
