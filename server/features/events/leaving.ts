import { EventClass } from '@/model/eventClasses'
import { refuse, type Call } from '../../answers'
import type { TeamServer } from '../../teamServer'
import { once } from '../../upgrades'
import { userRow } from '../../users'
import { notify } from '../chat/notices'
import { awaiting } from '../contents/approvalSteps'
import { awaitedIn } from '../templates/flowSteps'
import { eventRow, isCommon, Role, roleIn } from './access'
import { carriedBy, returnTasks } from './owners'
import { holds, treeOf } from './places'
import type { EventRow } from './tables'
import { tellChanged } from './write'

export interface Leaver {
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

/** Who doesn't belong to an event is out of all below it, and what he was to do there returns to its manager. */
function endBelow(server: TeamServer, event: EventRow, user: string, how: string, leave = () => {}) {
  const carried = carriedBy(server, user, event.idCode)
  leave()
  if (roleIn({ server, user: { idCode: user } }, event) > Role.reader) return
  const tree = JSON.stringify([event.idCode])
  end(server, TAKEN_PART, tree, user)
  server.db.run(`DELETE FROM eventInvitations WHERE event IN ${treeOf('?1')} AND user = ?2`, tree, user)
  returnTasks(server, user, carried, `${userRow(server, user)!.name}${how}“${event.title}”`)
}

function tellOut(server: TeamServer, event: EventRow, user: string, by: string) {
  const isOut = (idCode: string) => {
    const other = eventRow(server, idCode)
    return holds(server, event.idCode, other) && roleIn({ server, user: { idCode: user } }, other!) === Role.none
  }
  for (const follow of followers) follow(server, { user, by, from: event.idCode, isOut })
}

/** Takes a member out of an event. He may belong to it from above all the same. */
export function takeOut(
  { server, user: { idCode: by } }: Pick<Call, 'server' | 'user'>,
  event: EventRow,
  user: string,
) {
  keepingApprovers({ server }, event, user, () =>
    endBelow(server, event, user, by === user ? '已退出' : '已被移出', () => {
      end(server, 'event = ?1 AND user = ?2', event.idCode, user)
      tellChanged(server, event.idCode)
    }),
  )
  notify(server, user, { creator: by, title: `您已被移出：${event.title}`, changes: event.idCode, isOut: true })
  tellOut(server, event, user, by)
}

/**
 * Whoever was once added to an event, or has written a task there: its line is as old as the task then, and not that of a move.
 * What lies above comes first, since the rest follows from it.
 */
const WERE_IN = `SELECT DISTINCT user, event FROM (
    SELECT user, relatedTos ->> '$[0].idCode' AS event FROM notices WHERE instr(title, ' 把您加入了：')
    UNION ALL SELECT listItems.creator, contentLinks.event FROM listItems
      JOIN contentLinks ON content = list JOIN events ON events.idCode = listItems.event
      WHERE parent = contentLinks.event AND abs(listItems.createTime - events.createTime) < 1000)
  JOIN users ON users.idCode = user JOIN events ON events.idCode = event WHERE registered = 1 ORDER BY events.createTime`

once('tasks of whoever was taken out of what lies above them', server => {
  for (const { user, event } of server.db.all<{ user: string; event: string }>(WERE_IN)) {
    const row = eventRow(server, event)
    if (!row || !isCommon(server, row) || roleIn({ server, user: { idCode: user } }, row) > Role.reader) continue
    const takesPart = server.db.get(`SELECT 1 FROM eventMembers WHERE ${TAKEN_PART}`, JSON.stringify([event]), user)
    if (!takesPart || awaitedIn(server, row, user)) continue
    endBelow(server, row, user, '已不在')
    // a manager who wants him to go on with one of them can add him there
    notify(server, user, { creator: row.creator, title: `您已不在“${row.title}”，其中的任务已交回` })
    tellOut(server, row, user, user)
  }
})
