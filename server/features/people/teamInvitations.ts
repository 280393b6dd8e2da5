import { MessageTag } from '@/model/messageCards'
import { newIdCode } from '@/model/objects'
import {
  acceptInvitation,
  cancelInvitation,
  cancelInvitations,
  denyInvitation,
  getReceivedInvitations,
  getTeamInvitations,
  inviteMembers,
  TeamClass,
  type InvitationRecord,
} from '@/model/teams'
import { answer, refuse, type Call } from '../../answers'
import type { TeamServer } from '../../teamServer'
import { personFor, personIn, toUser, userOf, userRow } from '../../users'
import { cardOf, messageCard, operation } from '../chat/cards'
import { notify } from '../chat/notices'
import { join, membersOf, showMembers, teamFor, teamToLead } from './teams'

interface InvitationRow {
  idCode: string
  team: string
  user: string
  remarkName: string
  state: string
  inviter: string
}

const openIn = ({ db }: TeamServer, team: string) =>
  db.all<InvitationRow>('SELECT * FROM teamInvitations WHERE team = ? AND state = ?', team, TeamClass.Inviting)

const close = ({ db }: Pick<Call, 'db'>, { idCode }: InvitationRow, state: string) =>
  db.run('UPDATE teamInvitations SET state = ?, changedAt = ? WHERE idCode = ?', state, Date.now(), idCode)

answer(getTeamInvitations, call => {
  const { team } = teamFor(call, call.object.idCode)
  return openIn(call.server, team.idCode).map(({ idCode, state, remarkName, user }): InvitationRecord => ({
    idCode,
    classCodes: [TeamClass.Invitation, state],
    remarkName,
    user: toUser(userRow(call.server, user)!),
  }))
})

answer(getReceivedInvitations, ({ db, server, user }) =>
  db
    .all<InvitationRow & { name: string }>(
      `SELECT teamInvitations.*, name FROM teamInvitations JOIN teams ON teams.idCode = team
       WHERE user = ? AND state = ? ORDER BY changedAt DESC`,
      user.idCode,
      TeamClass.Inviting,
    )
    .map(({ idCode, state, team, name, inviter }) => ({
      idCode,
      classCodes: [TeamClass.Invitation, state],
      team: { idCode: team, name },
      creator: userOf(server, inviter),
    })),
)

answer(inviteMembers, call => {
  const { db, server, vars } = call
  const { team } = teamToLead(call, call.object.idCode)
  db.transaction(() => {
    const known = new Set([...openIn(server, team.idCode), ...membersOf(server, team.idCode)].map(({ user }) => user))
    const invitations = new Map<string, { idCode: string; name: string }>()
    for (const entry of vars.personList ?? []) {
      const { idCode: user } = personFor(server, entry)
      if (!known.has(user) && !invitations.has(user))
        invitations.set(user, { idCode: newIdCode(TeamClass.Invitation), name: entry.name ?? '' })
    }
    db.run(
      `INSERT INTO teamInvitations (idCode, team, user, remarkName, state, changedAt, inviter)
       SELECT value ->> 0, ?, value ->> 1, value ->> 2, ?, ?, ? FROM json_each(?)`,
      team.idCode,
      TeamClass.Inviting,
      Date.now(),
      call.user.idCode,
      JSON.stringify([...invitations].map(([user, { idCode, name }]) => [idCode, user, name])),
    )
    notify(server, [...invitations.keys()], {
      creator: call.user.idCode,
      title: `邀请您加入工作间：${team.name}`,
      card: user => cardOf(invitations.get(user)!.idCode),
    })
    showMembers(server, team.idCode)
  })
})

answer(cancelInvitations, call => {
  const { db, server, vars } = call
  const { team } = teamToLead(call, call.object.idCode)
  db.transaction(() => {
    const open = openIn(server, team.idCode)
    for (const row of vars.invitations ?? []) {
      const found = open.find(({ idCode, user }) => idCode === row.idCode || user === personIn(server, row))
      if (found) close(call, found, TeamClass.Cancelled)
    }
    showMembers(server, team.idCode)
  })
})

messageCard(TeamClass.Invitation, MessageTag.buttons, ({ db, user }, idCode) => {
  const found = db.get<InvitationRow>('SELECT * FROM teamInvitations WHERE idCode = ?', idCode)
  if (found?.user !== user.idCode) return
  // he may have answered elsewhere
  const disabledLabel = { [TeamClass.Accepted]: '已同意', [TeamClass.Denied]: '已拒绝' }[found.state]
  if (disabledLabel) return { operationList: [], disabled: true, disabledLabel }
  if (found.state !== TeamClass.Inviting) return
  const objectExpression = { idCode }
  return {
    operationList: [
      operation(acceptInvitation, '同意', { objectExpression }),
      operation(denyInvitation, '拒绝', { objectExpression }),
    ],
  }
})

function openInvitation({ db, object }: Call) {
  const found = db.get<InvitationRow>('SELECT * FROM teamInvitations WHERE idCode = ?', object.idCode ?? '')
  if (found?.state !== TeamClass.Inviting) refuse('邀请已失效', 'invitation.closed')
  return found
}

function ownInvitation(call: Call) {
  const found = openInvitation(call)
  if (found.user !== call.user.idCode) refuse('邀请已失效', 'invitation.closed')
  return found
}

const tellInviter = ({ db, server, user }: Call, { inviter, team }: InvitationRow, said: string) => {
  const { name } = db.get<{ name: string }>('SELECT name FROM teams WHERE idCode = ?', team)!
  notify(server, inviter, {
    creator: user.idCode,
    title: `${user.name ?? ''} ${said}了加入工作间的邀请：${name}`,
  })
  showMembers(server, team)
}

answer(acceptInvitation, call => {
  const found = ownInvitation(call)
  join(call.server, found.team, found.user)
  tellInviter(call, found, '接受')
})

answer(denyInvitation, call => {
  const found = ownInvitation(call)
  close(call, found, TeamClass.Denied)
  tellInviter(call, found, '拒绝')
})

answer(cancelInvitation, call => {
  const found = openInvitation(call)
  teamToLead(call, found.team)
  close(call, found, TeamClass.Cancelled)
  showMembers(call.server, found.team)
})
