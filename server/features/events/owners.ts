import { EventClass } from '@/model/eventClasses'
import type { TeamServer } from '../../teamServer'
import { userRow } from '../../users'
import { aboutEvent, notify } from '../chat/notices'
import { IS_WORK } from './access'
import type { EventRow } from './tables'
import { setMember } from './write'

/** Makes a member the event's one owner. */
export function setOwner({ db }: TeamServer, event: string, user: string) {
  db.run('UPDATE eventMembers SET owner = (user = ?) WHERE event = ?', user, event)
  db.run('UPDATE events SET creator = ? WHERE idCode = ?', user, event)
}

/** Who can still answer for an event: its owner, else whoever manages what lies above it. */
export function managerOf(server: TeamServer, event: Pick<EventRow, 'idCode' | 'parent'>): string | undefined {
  const owner = server.db.get<{ user: string }>(
    'SELECT user FROM eventMembers JOIN users ON users.idCode = user WHERE event = ? AND owner = 1 AND registered = 1',
    event.idCode,
  )
  const above = server.db.get<EventRow>('SELECT * FROM events WHERE idCode = ?', event.parent)
  return owner?.user ?? (above && managerOf(server, above))
}

/**
 * What somebody without an account any more was to carry out returns to the list of whoever manages it. What is done
 * goes on naming him.
 */
export function returnTasks(server: TeamServer, user: string) {
  const { db } = server
  const carried = db.all<EventRow>(
    `SELECT events.* FROM events JOIN eventMembers ON event = events.idCode WHERE user = ? AND (owner = 1 OR executor = 1)
     AND finished = 0 AND purpose IN ('${EventClass.Task}', '${EventClass.Meeting}') AND ${IS_WORK}`,
    user,
  )
  const name = userRow(server, user)?.name
  const returned = new Map<string, EventRow[]>()
  for (const task of carried) {
    const manager = managerOf(server, task)
    if (!manager) continue
    db.run('UPDATE eventMembers SET executor = 0, owner = 0 WHERE event = ? AND user = ?', task.idCode, user)
    setMember(server, task.idCode, manager, { owner: 1 })
    if (!db.get('SELECT 1 FROM eventMembers WHERE event = ? AND executor = 1', task.idCode))
      returned.set(manager, [...(returned.get(manager) ?? []), task])
  }
  for (const [manager, tasks] of returned)
    notify(server, manager, {
      creator: user,
      title: `${name}已注销账号，${tasks.length > 1 ? `${tasks.length}项任务` : '任务'}回到您的待办：${tasks[0]!.title}`,
      about: tasks.map(aboutEvent),
    })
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
