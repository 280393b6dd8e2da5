import type { TeamServer } from '../../teamServer'
import { once } from '../../upgrades'
import { userRow } from '../../users'
import { aboutEvent, notify } from '../chat/notices'
import { eventRow } from '../events/access'
import { whenOut } from '../events/leaving'
import { managerOf, obstacleIn } from '../events/owners'
import { THESE, whenMoved, WHOLE } from '../events/places'
import type { AuditPersonRow } from './auditTables'

type Waiting = AuditPersonRow & { event: string }

/**
 * Work that waits for somebody who can't do it any more is told to whoever can ask another person for it: once, until he
 * could do it again. `isOut` says in which events that is new.
 */
function settle(server: TeamServer, which = 'true', value: string[] = [], isOut = (_event: string) => false) {
  const { db } = server
  const waiting = db.all<Waiting>(
    `SELECT auditPeople.*, event FROM auditPeople JOIN contentLinks ON content = audit WHERE doneTime IS NULL AND ${which}`,
    ...value,
  )
  for (const { idCode, user, audits: does, event, toldGone } of waiting) {
    const row = eventRow(server, event)!
    const obstacle = obstacleIn(server, user, row)
    const tell = (told: boolean) => db.run('UPDATE auditPeople SET toldGone = ? WHERE idCode = ?', told, idCode)
    if (!obstacle && toldGone) tell(false)
    if (!obstacle || row.finished || (toldGone && !isOut(event))) continue
    const manager = managerOf(server, row)
    if (!manager) continue
    tell(true)
    const title = `${userRow(server, user)?.name}${obstacle}，请更换${does ? '审核人' : '执行人'}：${row.title}`
    notify(server, manager, { creator: user, title, about: [aboutEvent(row)] })
  }
}

/** What was done by somebody who has left since may be to do again. */
export const settleAudit = (server: TeamServer, audit: string) => settle(server, 'audit = ?', [audit])

export const endAudits = (server: TeamServer, users: string[], isOut?: (event: string) => boolean) =>
  settle(server, `user IN ${THESE}`, [JSON.stringify(users)], isOut)

once('audits that waited for whoever had left', server => settle(server))
whenOut((server, { user, isOut }) => endAudits(server, [user], isOut))
whenMoved((server, whole) => settle(server, `event IN ${WHOLE}`, [whole]))
