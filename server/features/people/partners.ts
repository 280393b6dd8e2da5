/*
 * Keeps who is partner of whom, and answers the calls that list partners, report changes, set
 * notes and end partnerships. Reads go through one joined query that turns rows into records and
 * cuts an ended relation down to ids. Adding and ending write both directions and move changedAt,
 * by which clients later ask for what changed. Pushes then tell the people concerned to look
 * again.
 */
import { newIdCode } from '@/model/objects'
import * as codes from '@/model/partners'
import { FORMER_PARTNER, type FriendRecord } from '@/model/teams'
import { answer, refuse, type Call } from '../../answers'
import { tables, type Value } from '../../db'
import type { TeamServer } from '../../teamServer'
import { endSharesFor } from './shares'
import { toUser, type UserRow } from '../../users'

const { PartnerClass } = codes

tables(`
  CREATE TABLE IF NOT EXISTS partners (
    idCode TEXT NOT NULL UNIQUE, user TEXT NOT NULL, partner TEXT NOT NULL, remarkName TEXT NOT NULL DEFAULT '',
    changedAt INTEGER NOT NULL,
    -- who ended stays as a row, so that clients hear of it
    ended INTEGER NOT NULL DEFAULT 0, PRIMARY KEY (user, partner)
  ) WITHOUT ROWID;
`)

export const arePartners = ({ db }: TeamServer, user: string, other: string) =>
  !!db.get('SELECT 1 FROM partners WHERE user = ? AND partner = ? AND ended = 0', user, other)

/** Whoever looks at his partners sees who came and who left. */
const showPartners = ({ pushes }: TeamServer, ...people: string[]) =>
  people.forEach(idCode => pushes.showChanged([idCode], idCode))

/** Each side has a row of its own, for the own note on the other's name. */
export function addPartners(server: TeamServer, one: string, other: string) {
  const { db } = server
  // A new pair is inserted. An ended one is revived under its old idCode with an empty note, and
  // one still running is left alone by WHERE ended = 1, so adding twice doesn't wipe a note.
  for (const [user, partner] of [
    [one, other],
    [other, one],
  ] as const)
    db.run(
      `INSERT INTO partners (idCode, user, partner, changedAt) VALUES (?, ?, ?, ?)
       ON CONFLICT (user, partner) DO UPDATE SET ended = 0, remarkName = '', changedAt = excluded.changedAt
       WHERE ended = 1`,
      newIdCode(PartnerClass.Partner),
      user,
      partner,
      Date.now(),
    )
  showPartners(server, one, other)
}

/** With one person, or with everybody. */
export const endPartners = ({ db }: Pick<TeamServer, 'db'>, user: string, other?: string) =>
  db.run(
    `UPDATE partners SET ended = 1, changedAt = ?3
     WHERE ended = 0 AND (user = ?1 AND partner = ifnull(?2, partner) OR partner = ?1 AND user = ifnull(?2, user))`,
    user,
    other ?? null,
    Date.now(),
  )

type Joined = UserRow & { relation: string; remarkName: string; ended: number }

/**
 * The condition is pasted into the SQL, so it must be fixed text from this file; values are bound
 * after the user's id, in order. The relation's id needs an alias because users.* brings an idCode
 * of its own.
 */
const partnersOf = ({ db, user }: Pick<Call, 'db' | 'user'>, condition: string, ...values: Value[]): FriendRecord[] =>
  db
    .all<Joined>(
      `SELECT users.*, partners.idCode AS relation, remarkName, ended
       FROM partners JOIN users ON users.idCode = partner WHERE user = ? AND ${condition} ORDER BY partner`,
      user.idCode,
      ...values,
    )
    .map(({ relation, remarkName, ended, ...partner }) =>
      ended
        ? { idCode: relation, classCodes: [FORMER_PARTNER], user: { idCode: partner.idCode } }
        : { idCode: relation, classCodes: [PartnerClass.Partner], user: toUser(partner), remarkName },
    )

answer(codes.getPartners, call => partnersOf(call, 'ended = 0'))
answer(codes.getPartner, call => partnersOf(call, 'ended = 0 AND partner = ?', call.vars.idCode ?? ''))

/** A partner's new name or picture is a change too. */
answer(codes.getUpdatedPartners, call => {
  // A missing or unreadable time becomes 0 (NaN || 0), which reports every relation, ended ones
  // included.
  const since = new Date(call.vars?.updateTime ?? 0).getTime() || 0
  // The parentheses keep OR from escaping the test on the user. A former partner's later renames
  // don't count, since users.changedAt is looked at only while ended = 0.
  return partnersOf(call, '(partners.changedAt >= ? OR ended = 0 AND users.changedAt >= ?)', since, since)
})

/** The relation and the partner's own record both name the partner. */
function setRemark({ db, user, object, vars }: Call<{ remark: string }>) {
  const changed = db.run(
    'UPDATE partners SET remarkName = ?, changedAt = ? WHERE user = ? AND ended = 0 AND ? IN (idCode, partner)',
    String(vars.remark ?? '').trim(),
    Date.now(),
    user.idCode,
    object.idCode ?? '',
  )
  if (!changed) refuse('你们还不是伙伴')
}
answer(codes.setPartnerRemark, setRemark)
answer(codes.modifyPartner, setRemark)

answer(codes.endPartnership, call => {
  const partner = call.vars?.friend?.idCode ?? call.object.idCode
  // A missing id has to stop here, because endPartners takes no partner to mean everybody and
  // would end them all.
  if (!partner || !endPartners(call, call.user.idCode, partner)) refuse('你们还不是伙伴')
  // This works one way: the partner can no longer use the caller's code, while the caller may
  // still use the partner's.
  endSharesFor(call.server, partner, call.user.idCode)
  showPartners(call.server, partner)
})
