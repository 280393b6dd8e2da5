import { EventClass } from '@/model/eventClasses'
import type { Schedule } from '@/model/schedules'
import type { Call } from '../../answers'

interface Signed {
  event: string
  snapshot: string
  title: string
  startTime: string | null
  endTime: string | null
}

/** The event's last contract that all have signed and not revoked. Who signs needn't take part in the event. */
const IS_LAST = `content = (SELECT content FROM contracts AS each WHERE each.event = events.idCode
  AND each.confirmedTime IS NOT NULL AND each.revokedTime IS NULL ORDER BY each.confirmedTime DESC LIMIT 1)`

/** What somebody has signed that begins or ends in a stretch of time. */
export const signedBetween = ({ server: { db }, user }: Pick<Call, 'server' | 'user'>, begin: string, end: string) =>
  db.all<Signed>(
    `SELECT events.idCode AS event, copy.idCode AS snapshot, copy.title, copy.startTime, copy.endTime
     FROM contractSigners JOIN contracts USING (content) JOIN events ON events.idCode = contracts.event
       JOIN events AS copy ON copy.idCode = contracts.snapshot
     WHERE user = ?1 AND ((events.startTime >= ?2 AND events.startTime < ?3) OR (events.endTime >= ?2 AND events.endTime < ?3))
       AND ${IS_LAST}`,
    user.idCode,
    begin,
    end,
  )

/** The signed copy in the place of its event, to which it leads. */
export const asSigned = (schedule: Schedule, { snapshot, title }: Signed): Schedule => ({
  ...schedule,
  classCodes: [...schedule.classCodes!, EventClass.Snapshot],
  title,
  main: {
    ...schedule.main!,
    idCode: snapshot,
    classCodes: [EventClass.Event, EventClass.Snapshot],
    title,
    source: schedule.source,
  },
})
