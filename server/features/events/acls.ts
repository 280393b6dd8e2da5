import { EVENT_ACLS, getAcls, modifyAcls, type AclSetting } from '@/model/acls'
import { EventRight } from '@/model/eventClasses'
import { answer, refuse } from '../../answers'
import { tables, triggers } from '../../db'
import { contentSetting } from '../../settings'
import type { TeamServer } from '../../teamServer'
import { eventFor, Role } from './access'
import { isAgreed, refuseAgreed } from './locks'
import type { EventRow } from './tables'

tables(`
  CREATE TABLE IF NOT EXISTS eventAcls (
    event TEXT NOT NULL, user TEXT NOT NULL, resource TEXT NOT NULL, PRIMARY KEY (event, user, resource)
  ) WITHOUT ROWID;
`)
triggers(`
  -- who comes back later begins without them
  CREATE TRIGGER IF NOT EXISTS eventAcls_end AFTER DELETE ON eventMembers
    BEGIN DELETE FROM eventAcls WHERE event = old.event AND user = old.user; END;
  CREATE TRIGGER IF NOT EXISTS eventAcls_uninvited AFTER DELETE ON eventInvitations
    WHEN NOT EXISTS (SELECT 1 FROM eventMembers WHERE event = old.event AND user = old.user)
    BEGIN DELETE FROM eventAcls WHERE event = old.event AND user = old.user; END;
`)

type Caller = { server: TeamServer; user: { idCode: string } }

/** Executors have these rights; the owner may grant them to single members. */
const grantable: AclSetting[] = [
  { fullCode: EventRight.editTitle, name: '修改标题和说明' },
  { fullCode: EventRight.editState, name: '完成事项' },
]
contentSetting(EVENT_ACLS, Object.fromEntries(grantable.map(setting => [setting.fullCode, setting])))

const isGranted = ({ server, user }: Caller, row: EventRow, role: Role, right: string) =>
  role >= Role.executor ||
  (role === Role.member &&
    !!server.db.get(
      'SELECT 1 FROM eventAcls WHERE event = ? AND user = ? AND resource = ?',
      row.idCode,
      user.idCode,
      right,
    ))

export const mayOn = (caller: Caller, row: EventRow, role: Role, right: string) =>
  isGranted(caller, row, role, right) && !(right === EventRight.editTitle && isAgreed(caller.server, row))

/** The event, if the caller's role or a grant of its owner lets him do that there, and nobody has agreed on it. */
export function eventToChange(caller: Caller, object: { idCode?: string }, right: string) {
  const found = eventFor(caller, object)
  if (!isGranted(caller, found.row, found.role, right)) refuse('没有权限修改此事项', 'event.forbidden')
  if (right === EventRight.editTitle) refuseAgreed(caller.server, found.row)
  return found
}

answer(getAcls, call => {
  const { row } = eventFor(call, call.vars, Role.owner)
  return call.db
    .all<{ user: string; resource: string }>('SELECT user, resource FROM eventAcls WHERE event = ?', row.idCode)
    .map(({ user, resource }) => ({
      subject: { idCode: user },
      object: { idCode: row.idCode },
      resFullCode: resource,
      value: true,
    }))
})

answer(modifyAcls, ({ db, server, user, vars }) => {
  const { row } = eventFor({ server, user }, vars.object, Role.owner)
  const belongs = (person: string) =>
    db.get(
      'SELECT 1 FROM eventMembers WHERE event = ?1 AND user = ?2 UNION SELECT 1 FROM eventInvitations WHERE event = ?1 AND user = ?2',
      row.idCode,
      person,
    )
  db.transaction(() => {
    for (const { subject, object, resFullCode, value } of vars.acls ?? []) {
      if (object?.idCode !== row.idCode || !grantable.some(({ fullCode }) => fullCode === resFullCode))
        refuse('没有该权限')
      // whoever has left meanwhile gets nothing, and is in nobody's way
      if (!belongs(subject?.idCode ?? '')) continue
      const [event, user, resource] = [row.idCode, subject.idCode, resFullCode]
      if (value === true) db.insert('eventAcls', { event, user, resource }, 'ignore')
      else db.run('DELETE FROM eventAcls WHERE event = ? AND user = ? AND resource = ?', event, user, resource)
    }
  })
})
