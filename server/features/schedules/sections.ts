import { ContentClass } from '@/model/eventClasses'
import type { Call } from '../../answers'
import { DAY } from '../../days'
import { SEES_LINK } from '../events/access'
import { iso } from '../events/records'
import type { ContentRow } from '../events/tables'
import { chosenTimes, type Times } from './times'

type Section = Partial<Times> & { idCode?: string }

/** A snapshot keeps the whole content as it was, with its id. */
const keptIn = ({ data }: ContentRow) => (JSON.parse(data) as { data?: Section }).data

/** Whoever is reminded of a content in a snapshot is reminded of the content itself, as long as he can see it. */
export const livingLink = ({ db, user }: Pick<Call, 'db' | 'user'>, link: ContentRow) =>
  db.get<ContentRow>(
    `SELECT * FROM contentLinks WHERE content = ?1 AND ${SEES_LINK}`,
    keptIn(link)?.idCode ?? '',
    user.idCode,
  ) ?? link

/** A span has one day and two clocks, so one of a night has its end before its start. In calendars it ends the next day. */
export function spanOfClocks({ startTime = null, endTime = null }: Partial<Times>): Times {
  const isOfNight = !!startTime && !!endTime && endTime < startTime
  return chosenTimes({ startTime, endTime: isOfNight ? iso(Date.parse(endTime) + DAY) : endTime })
}

/** A span of time is everybody's, and may have moved since a page loaded it. Of other contents nobody knows the time. */
export function sectionTimes(link?: ContentRow): Times | undefined {
  if (link?.kind !== ContentClass.TimeSection) return undefined
  return spanOfClocks(keptIn(link) ?? (JSON.parse(link.data) as Section))
}
