import { EventClass } from '@/model/eventClasses'
import { refuse, type Call } from '../../answers'
import type { TeamServer } from '../../teamServer'
import { notify } from '../chat/notices'
import { awaiting } from '../contents/approvalSteps'
import { awaitedIn } from '../templates/flowSteps'
import { eventRow, Role, roleIn } from './access'
import { carriedBy, returnTasks } from './owners'
import { holds, treeOf } from './places'
import type { EventRow } from './tables'
import { tellChanged } from './write'

interface Leaver {
  user: string
  from: string
  /** who took him out; himself when he left */
  by: string
  /** whether an event is one of those that he left and can't open any more */
  isOut(event: string): boolean
}
type Left = (server: TeamServer, leaver: Leaver) => unknown
const followers: Left[] = []
/** For what waits for people in events. It goes on without them, or to somebody who can go on with it. */
export const whenOut = (follow: Left) => void followers.push(follow)

const isOf = (which: string) => `EXISTS (SELECT 1 FROM events WHERE idCode = eventMembers.event AND ${which})`
/** What he applies for stays his own, wherever it stands. */
const TAKEN_PART = `event IN ${treeOf('?1')} AND user = ?2 AND NOT (owner = 1 AND ${isOf(`purpose = '${EventClass.FlowTask}'`)})`

/** What he has done goes on naming him. */
function end({ db }: TeamServer, which: string, event: string, user: string) {
  const done = `(owner OR executor) AND ${isOf('finished = 1')}`
  db.run(
    `INSERT OR REPLACE INTO formerMembers (idCode, event, user, owner, executor, observer)
     SELECT idCode, event, user, owner, executor, observer FROM eventMembers WHERE ${which} AND ${done}`,
    event,
    user,
  )
  db.run(`DELETE FROM eventMembers WHERE ${which}`, event, user)
}

/** Nobody gets round an approver by taking him out. */
function keepingApprovers({ server }: Pick<Call, 'server'>, event: EventRow, user: string, out: () => void) {
  const gone = { server, user: { idCode: user } }
  if (awaitedIn(server, event, user)) refuse('流程正等待该成员处理，不能退出')
  const { length: asked } = awaiting(gone)
  out()
  if (asked > awaiting(gone).length) refuse('审批正等待该成员处理，不能退出')
}

/**
 * Takes a member out of an event. Who doesn't belong to it from above either is out of all below it, and what he was to do
 * there returns to its manager.
 */
export function takeOut(
  { server, user: { idCode: by } }: Pick<Call, 'server' | 'user'>,
  event: EventRow,
  user: string,
) {
  const { db } = server
  const gone = { server, user: { idCode: user } }
  keepingApprovers({ server }, event, user, () => {
    const carried = carriedBy(server, user, event.idCode)
    end(server, 'event = ?1 AND user = ?2', event.idCode, user)
    tellChanged(server, event.idCode)
    const { name } = db.get<{ name: string }>('SELECT name FROM users WHERE idCode = ?', user)!
    const why = `${name}${by === user ? '已退出' : '已被移出'}“${event.title}”`
    if (roleIn(gone, event) > Role.reader) {
      const own = carried.filter(({ idCode }) => idCode === event.idCode)
      return returnTasks(server, user, own, why)
    }
    const tree = JSON.stringify([event.idCode])
    end(server, TAKEN_PART, tree, user)
    db.run(`DELETE FROM eventInvitations WHERE event IN ${treeOf('?1')} AND user = ?2`, tree, user)
    returnTasks(server, user, carried, why)
  })
  notify(server, user, { creator: by, title: `您已被移出：${event.title}`, changes: event.idCode, isOut: true })
  const isOut = (idCode: string) => {
    const other = eventRow(server, idCode)
    return holds(server, event.idCode, other) && roleIn(gone, other!) === Role.none
  }
  for (const follow of followers) follow(server, { user, by, from: event.idCode, isOut })
}
