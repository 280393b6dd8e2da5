import { applyShareAtRegister, applyShareCode, type ShareReply } from '@/model/shares'
import { answer, type Call } from '../../answers'
import { userOf } from '../../users'
import { aboutEvent, notify } from '../chat/notices'
import { eventRow, hasFixedMembers, Role, roleIn } from '../events/access'
import { addSelf } from '../events/members'
import { classCodesOf } from '../events/records'
import { follow } from '../knowledge/learners'
import { arePartners } from './partners'
import { askPartner, becomePartners } from './partnersRequests'
import { maySignUp, validShare, type ShareRow } from './shares'
import { classesOf, join, membershipOf, type TeamRow } from './teams'

type Apply = (call: Call, share: ShareRow) => ShareReply | undefined

/** Whoever gave the code away hears who came by it, as he does of an invitation. */
const tellSharer = ({ server, user }: Call, sharer: string, title: string, about?: ReturnType<typeof aboutEvent>[]) =>
  notify(server, sharer, { creator: user.idCode, title: `${user.name ?? ''} 凭您的邀请码加入了：${title}`, about })

/** A code gives what its sharer may give now, not what he could when he made it. */
const ways: Record<ShareRow['kind'], Apply> = {
  event(call, { sharer, target }) {
    const { server, db, user } = call
    const row = eventRow(server, target)
    if (!row || roleIn({ server, user: { idCode: sharer } }, row) < Role.owner) return
    const isMember = db.get('SELECT 1 FROM eventMembers WHERE event = ? AND user = ?', target, user.idCode)
    if (!isMember && hasFixedMembers(row)) return { message: '此事项不能添加成员' }
    if (!isMember) {
      addSelf(call, row)
      tellSharer(call, sharer, row.title, [aboutEvent(row)])
    }
    return {
      message: isMember ? '您已在该事项中' : `已加入：${row.title}`,
      object: { idCode: target, classCodes: classCodesOf(row) },
      enterField: true,
    }
  },

  team(call, { sharer, target }) {
    const { server, db, user } = call
    const team = db.get<TeamRow>('SELECT * FROM teams WHERE idCode = ?', target)
    if (!team || !maySignUp(team, membershipOf(server, target, sharer))) return
    const object = { idCode: target, classCodes: classesOf(team) }
    if (team.knowledge) {
      follow(server, target, user.idCode)
      return { message: `已关注：${team.name}`, object, enterField: true }
    }
    if (membershipOf(server, target, user.idCode)) return { message: '您已在该工作间中', object }
    join(server, target, user.idCode)
    tellSharer(call, sharer, team.name)
    return { message: `已加入工作间：${team.name}`, object }
  },

  partner({ server, user }, { sharer }) {
    const { idCode, classCodes, name } = userOf(server, sharer)!
    if (idCode === user.idCode) return { message: '这是您自己的邀请码' }
    const known = arePartners(server, user.idCode, idCode)
    if (!known) {
      becomePartners(server, user.idCode, idCode)
      notify(server, sharer, { creator: user.idCode, title: `${user.name ?? ''} 凭您的邀请码成为您的伙伴` })
    }
    return { message: known ? '你们已经是伙伴了' : `已和${name}成为伙伴`, object: { idCode, classCodes } }
  },
}

/** Whoever was taken out, or is no partner any more. He may belong to a task from above again. */
function isBarred(call: Call, { idCode, target }: ShareRow) {
  if (!call.db.get('SELECT 1 FROM sharesEnded WHERE share = ? AND user = ?', idCode, call.user.idCode)) return false
  const event = eventRow(call.server, target)
  return !event || roleIn(call, event) <= Role.reader
}

/** Scanned, a share is its code alone; from the clipboard it is a whole record, of which nothing but the code counts. */
function apply(call: Call): ShareReply {
  const { s, idCode } = call.object
  const share = validShare(call, String(s ?? idCode ?? ''))
  if (share && isBarred(call, share)) {
    if (share.kind !== 'partner') return { message: '您已被移出，此邀请码对您不再有效，请联系对方重新邀请' }
    // who parted from him may have changed his mind, and has no other code to show
    askPartner(call, { idCode: share.sharer })
    return { message: '你们已不是伙伴，已请对方重新加您为伙伴' }
  }
  const reply = share && call.db.transaction(() => ways[share.kind](call, share))
  return reply ?? { message: '邀请码已失效' }
}
answer(applyShareCode, apply)
answer(applyShareAtRegister, apply)
