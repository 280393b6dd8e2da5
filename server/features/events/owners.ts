import { EventClass } from '@/model/eventClasses'
import type { TeamServer } from '../../teamServer'
import { aboutEvent, notify } from '../chat/notices'
import type { EventRow } from './tables'

/** Makes a member the event's one owner. */
export function setOwner({ db }: TeamServer, event: string, user: string) {
  db.run('UPDATE eventMembers SET owner = (user = ?) WHERE event = ?', user, event)
  db.run('UPDATE events SET creator = ? WHERE idCode = ?', user, event)
}

/**
 * What somebody manages goes to whoever carries it out, else to another member: without an owner nobody could change
 * its members. Tasks are managed from above.
 */
export function handOverEvents(server: TeamServer, user: string) {
  const { db } = server
  const owned = db.all<EventRow>(
    `SELECT events.* FROM events JOIN eventMembers ON event = events.idCode
     WHERE user = ? AND owner = 1 AND purpose IN ('${EventClass.Project}', '${EventClass.Conference}')`,
    user,
  )
  for (const event of owned) {
    const heir = db.get<{ user: string }>(
      `SELECT user FROM eventMembers JOIN users ON users.idCode = user WHERE event = ? AND user <> ? AND registered = 1
       ORDER BY observer, executor DESC, eventMembers.idCode LIMIT 1`,
      event.idCode,
      user,
    )
    if (!heir) continue
    setOwner(server, event.idCode, heir.user)
    notify(server, heir.user, { creator: user, title: `由您接管：${event.title}`, about: [aboutEvent(event)] })
  }
}
