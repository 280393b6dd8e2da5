import { EventClass } from '@/model/eventClasses'
import { memoized } from '../../memoized'
import type { TeamServer } from '../../teamServer'
import { once } from '../../upgrades'
import { userRow } from '../../users'
import { aboutEvent, notify } from '../chat/notices'
import { eventRow, inTemplate, IS_WORK, Role, roleIn } from './access'
import { picked } from './picks'
import { treeOf } from './places'
import type { EventRow } from './tables'
import { setMember, tellChanged } from './write'

/** Makes a member the event's one owner. */
export function setOwner(server: TeamServer, event: string, user: string) {
  const { db } = server
  db.run('UPDATE eventMembers SET owner = (user = ?) WHERE event = ?', user, event)
  // whose text nobody has changed since is still the one who made it
  db.run('UPDATE events SET textBy = coalesce(textBy, creator), creator = ? WHERE idCode = ?', user, event)
  tellChanged(server, event)
}

once('projects that were tasks belong to those who lead them', ({ db }) =>
  db.run(
    `UPDATE events SET textBy = coalesce(textBy, creator), creator = user
     FROM (SELECT event, user FROM eventMembers WHERE owner = 1 GROUP BY event HAVING count(*) = 1)
     WHERE idCode = event AND parent IS NULL AND purpose = ? AND creator <> user`,
    EventClass.Project,
  ),
)

const OWNER = `SELECT user FROM eventMembers JOIN users ON users.idCode = user
  WHERE event = ? AND owner = 1 AND registered = 1`
export const ownerOf = ({ db }: TeamServer, { idCode }: Pick<EventRow, 'idCode'>) =>
  db.get<{ user: string }>(OWNER, idCode)?.user

/** Who can still answer for an event: its owner, else whoever manages what lies above it. */
export function managerOf(server: TeamServer, event: Pick<EventRow, 'idCode' | 'parent'>): string | undefined {
  const above = eventRow(server, event.parent)
  return ownerOf(server, event) ?? (above && managerOf(server, above))
}

/** Why somebody can't go on with what he has begun in an event, or was asked for there. */
export function obstacleIn(server: TeamServer, user: string, event?: EventRow) {
  if (!userRow(server, user)?.registered) return '已注销账号'
  return event && roleIn({ server, user: { idCode: user } }, event) > Role.none ? undefined : '看不到此事项'
}

/** Nobody takes part in a template. What somebody brings out of one, with all below it, is his. */
export function takeFromTemplate(
  server: TeamServer,
  from: EventRow,
  target: EventRow,
  events: Pick<EventRow, 'idCode'>[],
  user: string,
) {
  if (!inTemplate(server, from) || inTemplate(server, target)) return
  const ids = JSON.stringify(events.map(({ idCode }) => idCode))
  for (const { id } of server.db.all<{ id: string }>(`SELECT id FROM ${treeOf('?')}`, ids))
    if (!ownerOf(server, { idCode: id })) setMember(server, id, user, { owner: 1 })
}

type Own = Pick<EventRow, 'idCode' | 'title' | 'icon'>
type Carried = Own & Pick<EventRow, 'parent'>
const OWN = 'SELECT events.idCode, title, icon'
const among = (index: Parameters<typeof picked>[0]) => `FROM (${picked(index)}) AS own
  CROSS JOIN eventMembers AS mine ON mine.event = own.event CROSS JOIN events ON events.idCode = own.event WHERE mine.user = ?1`

/** What somebody is to carry out: all of it, or below one event. */
export const carriedBy = ({ db }: TeamServer, user: string, above?: string) =>
  db.all<Carried>(
    `${OWN}, parent ${among('events_to_do')} AND (mine.owner = 1 OR executor = 1) AND ${IS_WORK}
     AND (?2 IS NULL OR events.idCode IN ${treeOf('?2')})`,
    user,
    above ? JSON.stringify([above]) : null,
  )

/**
 * What somebody was to carry out returns to the list of whoever manages it, once he can't go on with it. Who gets it back is
 * told why.
 */
export function returnTasks(server: TeamServer, user: string, tasks: Carried[], why: string) {
  const { db } = server
  const above = memoized((idCode: string) => managerOf(server, eventRow(server, idCode)!))
  const returned = new Map<string, Carried[]>()
  for (const task of tasks) {
    const manager = ownerOf(server, task) ?? (task.parent && above(task.parent))
    if (!manager) continue
    db.run('UPDATE eventMembers SET executor = 0, owner = 0 WHERE event = ? AND user = ?', task.idCode, user)
    setMember(server, task.idCode, manager, { owner: 1 })
    if (!db.get('SELECT 1 FROM eventMembers WHERE event = ? AND executor = 1', task.idCode))
      returned.set(manager, [...(returned.get(manager) ?? []), task])
  }
  for (const [manager, own] of returned)
    notify(server, manager, {
      creator: user,
      title: `${why}，${own.length > 1 ? `${own.length}项任务` : '任务'}回到您的待办：${own[0]!.title}`,
      about: own.map(aboutEvent),
    })
}

/** What is to be done again after all comes to its manager when those who did it have left. */
export function reopen(server: TeamServer, event: EventRow) {
  const { db } = server
  const ABSENT = 'EXISTS (SELECT 1 FROM users WHERE idCode = eventMembers.user AND registered = 0)'
  db.run(`UPDATE eventMembers SET executor = 0, owner = 0 WHERE event = ? AND ${ABSENT}`, event.idCode)
  const manager = ownerOf(server, event) ? undefined : managerOf(server, event)
  if (manager) setMember(server, event.idCode, manager, { owner: 1 })
}

/**
 * What somebody manages goes to whoever carries it out, else to another member: without an owner nobody could change
 * its members. Tasks are managed from above.
 */
export function handOverEvents(server: TeamServer, user: string) {
  const { db } = server
  const owned = db.all<Own & { heir: string | null }>(
    `${OWN}, (SELECT user FROM eventMembers JOIN users ON users.idCode = user WHERE event = events.idCode AND user <> ?1
       AND registered = 1 ORDER BY observer, executor DESC, eventMembers.idCode LIMIT 1) AS heir
     ${among('events_led')} AND mine.owner = 1`,
    user,
  )
  for (const { heir, ...event } of owned) {
    if (!heir) continue
    setOwner(server, event.idCode, heir)
    notify(server, heir, { creator: user, title: `由您接管：${event.title}`, about: [aboutEvent(event)] })
  }
}
