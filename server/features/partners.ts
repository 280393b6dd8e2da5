import { newIdCode } from '../../src/model/objects'
import { addPartner } from '../../src/model/partners'
import { answer, refuse } from '../answers'
import { tables } from '../db'
import type { TeamServer } from '../teamServer'
import { userByAccount, userRow } from '../users'

const PARTNER = 'morvane.platform.user.Friend'
const REQUEST = 'morvane.platform.user.FriendRequest'

const RequestState = { open: 0, accepted: 1 } as const

tables(`
  CREATE TABLE IF NOT EXISTS partners (
    idCode TEXT NOT NULL UNIQUE, user TEXT NOT NULL, partner TEXT NOT NULL, remarkName TEXT NOT NULL DEFAULT '',
    changedAt INTEGER NOT NULL, PRIMARY KEY (user, partner)
  ) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS partnerRequests (
    idCode TEXT PRIMARY KEY, sender TEXT NOT NULL, receiver TEXT NOT NULL, remark TEXT NOT NULL DEFAULT '',
    state INTEGER NOT NULL, changedAt INTEGER NOT NULL
  ) WITHOUT ROWID;
  CREATE UNIQUE INDEX IF NOT EXISTS partnerRequests_open ON partnerRequests (sender, receiver) WHERE state = 0;
`)

export const arePartners = ({ db }: TeamServer, user: string, other: string) =>
  !!db.get('SELECT 1 FROM partners WHERE user = ? AND partner = ?', user, other)

/** Each side has a row of its own, for the own note on the other's name. What they had asked each other is answered. */
export function becomePartners({ db }: TeamServer, one: string, other: string) {
  const now = Date.now()
  db.transaction(() => {
    for (const [user, partner] of [
      [one, other],
      [other, one],
    ] as const) {
      db.run(
        'INSERT OR IGNORE INTO partners (idCode, user, partner, changedAt) VALUES (?, ?, ?, ?)',
        newIdCode(PARTNER),
        user,
        partner,
        now,
      )
      db.run(
        'UPDATE partnerRequests SET state = ?, changedAt = ? WHERE sender = ? AND receiver = ? AND state = ?',
        RequestState.accepted,
        now,
        user,
        partner,
        RequestState.open,
      )
    }
  })
}

answer(addPartner, ({ server, db, user, vars }) => {
  const { idCode, phone } = vars.friend ?? {}
  const person = idCode ? userRow(server, idCode) : phone ? userByAccount(server, phone) : undefined
  if (!person?.registered) refuse('该用户尚未注册')
  if (person.idCode === user.idCode) refuse('不能添加自己为伙伴')
  if (arePartners(server, user.idCode, person.idCode)) refuse('你们已经是伙伴了')
  db.run(
    'INSERT OR IGNORE INTO partnerRequests VALUES (?, ?, ?, ?, ?, ?)',
    newIdCode(REQUEST),
    user.idCode,
    person.idCode,
    vars.remark ?? '',
    RequestState.open,
    Date.now(),
  )
})
