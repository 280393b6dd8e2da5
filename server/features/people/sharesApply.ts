import { newIdCode } from '../../../src/model/objects'
import { applyShareAtRegister, applyShareCode, type ShareReply } from '../../../src/model/shares'
import { TeamClass } from '../../../src/model/teams'
import { answer, type Call } from '../../answers'
import { tables } from '../../db'
import { userOf } from '../../users'
import { eventRow, Role, roleIn } from '../events/eventsAccess'
import { classCodesOf } from '../events/eventsRecords'
import { setMember } from '../events/eventsWrite'
import { arePartners } from './partners'
import { becomePartners } from './partnersRequests'
import { validShare, type ShareRow } from './shares'
import { membershipOf, type TeamRow } from './teams'

tables(`
  CREATE TABLE IF NOT EXISTS teamFollowers (
    idCode TEXT NOT NULL UNIQUE, team TEXT NOT NULL, user TEXT NOT NULL, changedAt INTEGER NOT NULL,
    PRIMARY KEY (team, user)
  ) WITHOUT ROWID;
`)

const FOLLOWER = 'kelbo.admin.team.Learner'

type Apply = (call: Call, share: ShareRow) => ShareReply | undefined

/** A code gives what its sharer may give now, not what he could when he made it. */
const ways: Record<ShareRow['kind'], Apply> = {
  event({ server, db, user }, { sharer, target }) {
    const row = eventRow(server, target)
    if (!row || roleIn({ server, user: { idCode: sharer } }, row) < Role.owner) return
    const isMember = db.get('SELECT 1 FROM eventMembers WHERE event = ? AND user = ?', target, user.idCode)
    if (!isMember) {
      setMember(server, target, user.idCode)
      db.run('DELETE FROM eventInvitations WHERE event = ? AND user = ?', target, user.idCode)
    }
    return {
      message: isMember ? '您已在该事项中' : `已加入：${row.title}`,
      object: { idCode: target, classCodes: classCodesOf(row) },
      enterField: true,
    }
  },

  team({ server, db, user }, { sharer, target }) {
    const team = db.get<TeamRow>('SELECT * FROM teams WHERE idCode = ?', target)
    if (!team || !membershipOf(server, target, sharer)) return
    db.run(
      'INSERT OR IGNORE INTO teamFollowers VALUES (?, ?, ?, ?)',
      newIdCode(FOLLOWER),
      target,
      user.idCode,
      Date.now(),
    )
    return { message: `已关注：${team.name}`, object: { idCode: target, classCodes: [TeamClass.Team] } }
  },

  partner({ server, user }, { sharer }) {
    const { idCode, classCodes, name } = userOf(server, sharer)!
    if (idCode === user.idCode) return { message: '这是您自己的邀请码' }
    const known = arePartners(server, user.idCode, idCode)
    if (!known) becomePartners(server, user.idCode, idCode)
    return { message: known ? '你们已经是伙伴了' : `已和${name}成为伙伴`, object: { idCode, classCodes } }
  },
}

/** Scanned, a share is its code alone; from the clipboard it is a whole record, of which nothing but the code counts. */
function apply(call: Call): ShareReply {
  const { s, idCode } = call.object
  const share = validShare(call, String(s ?? idCode ?? ''))
  const reply = share && call.db.transaction(() => ways[share.kind](call, share))
  return reply ?? { message: '邀请码已失效' }
}
answer(applyShareCode, apply)
answer(applyShareAtRegister, apply)
