import { applyShareAtRegister, applyShareCode, type ShareReply } from '@/model/shares'
import { answer, type Call } from '../../answers'
import { userOf } from '../../users'
import { eventRow, Role, roleIn } from '../events/access'
import { endInvitation } from '../events/invitationEnds'
import { classCodesOf } from '../events/records'
import { setMember } from '../events/write'
import { follow } from '../knowledge/learners'
import { arePartners } from './partners'
import { becomePartners } from './partnersRequests'
import { maySignUp, validShare, type ShareRow } from './shares'
import { classesOf, join, membershipOf, type TeamRow } from './teams'

type Apply = (call: Call, share: ShareRow) => ShareReply | undefined

/** A code gives what its sharer may give now, not what he could when he made it. */
const ways: Record<ShareRow['kind'], Apply> = {
  event(call, { sharer, target }) {
    const { server, db, user } = call
    const row = eventRow(server, target)
    if (!row || roleIn({ server, user: { idCode: sharer } }, row) < Role.owner) return
    const isMember = db.get('SELECT 1 FROM eventMembers WHERE event = ? AND user = ?', target, user.idCode)
    if (!isMember) {
      setMember(server, target, user.idCode)
      endInvitation(call, target, user.idCode)
    }
    return {
      message: isMember ? '您已在该事项中' : `已加入：${row.title}`,
      object: { idCode: target, classCodes: classCodesOf(row) },
      enterField: true,
    }
  },

  team({ server, db, user }, { sharer, target }) {
    const team = db.get<TeamRow>('SELECT * FROM teams WHERE idCode = ?', target)
    if (!team || !maySignUp(team, membershipOf(server, target, sharer))) return
    const object = { idCode: target, classCodes: classesOf(team) }
    if (team.knowledge) {
      follow(server, target, user.idCode)
      return { message: `已关注：${team.name}`, object, enterField: true }
    }
    if (membershipOf(server, target, user.idCode)) return { message: '您已在该工作间中', object }
    join(server, target, user.idCode)
    return { message: `已加入工作间：${team.name}`, object }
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
