import { EventClass } from '@/model/eventClasses'
import {
  getMemberProjects,
  getTeamMembers,
  getUpdatedTeamMembers,
  removeMembers,
  setLeader,
  unsetLeader,
  type MemberRecord,
} from '@/model/teams'
import { answer, refuse, type Call } from '../../answers'
import { personIn } from '../../users'
import { notify } from '../chat/notices'
import { handOverSteps } from '../templates/flowSteps'
import { endSharesFor } from './shares'
import { endRequests } from './teamEnds'
import { CHANGED, memberRecords, showMembers, teamFor, type TeamMemberRow, type TeamRow } from './teams'

answer(getTeamMembers, call => memberRecords(call.server, teamFor(call, call.object.idCode).team, 'left = 0'))

answer(getUpdatedTeamMembers, call => {
  const { team } = teamFor(call, call.object.idCode)
  return memberRecords(call.server, team, `${CHANGED} > ?`, new Date(call.vars.updateTime).getTime() || 0)
})

/**
 * who acts         may remove
 * the creator      everybody else
 * a leader         whoever doesn't lead
 * anybody          himself
 * Nobody removes the creator.
 */
const mayRemove = (team: TeamRow, me: TeamMemberRow, other: TeamMemberRow) =>
  other.user !== team.creator && (other.user === me.user || me.user === team.creator || (!!me.leader && !other.leader))

/** The one whom a call would take out, if he is a member. */
function memberToRemove({ db, server }: Call, team: TeamRow, me: TeamMemberRow, row: Partial<MemberRecord> = {}) {
  const member = db.get<TeamMemberRow>(
    'SELECT * FROM teamMembers WHERE team = ? AND left = 0 AND (idCode = ? OR user = ?)',
    team.idCode,
    row.idCode ?? '',
    personIn(server, row),
  )
  if (member && !mayRemove(team, me, member)) refuse('没有权限移除该成员', 'team.forbidden')
  return member
}

answer(getMemberProjects, call => {
  const { team, me } = teamFor(call, call.object.idCode)
  const member = memberToRemove(call, team, me, call.vars.member)
  return call.db.get<{ count: number }>(
    `SELECT count(DISTINCT project.idCode) AS count FROM eventMembers JOIN events ON events.idCode = event
      JOIN events AS project ON project.idCode = coalesce(events.root, event)
      WHERE user = ? AND project.tenant = ? AND project.purpose = ?`,
    member?.user ?? '',
    team.idCode,
    EventClass.Project,
  )!.count
})

answer(removeMembers, call => {
  const { db, server, vars } = call
  const { team, me } = teamFor(call, call.object.idCode)
  db.transaction(() => {
    for (const row of vars.teamMemberList ?? []) {
      const member = memberToRemove(call, team, me, row)
      if (!member) continue
      db.run('UPDATE teamMembers SET left = 1, leader = 0, changedAt = ? WHERE idCode = ?', Date.now(), member.idCode)
      if (member.user !== call.user.idCode) endSharesFor(server, member.user, team.idCode)
      handOverSteps(server, member.user)
      endRequests(server, [member.user])
      notify(server, member.user, {
        creator: call.user.idCode,
        title: `您已被移出工作间：${team.name}`,
        changes: team.idCode,
        isOut: true,
      })
    }
    showMembers(server, team.idCode)
  })
})

function lead(call: Call, leader: boolean) {
  const member = call.db.get<TeamMemberRow>(
    'SELECT * FROM teamMembers WHERE idCode = ? AND left = 0',
    call.object.idCode ?? '',
  )
  const { team } = teamFor(call, member?.team)
  if (team.creator !== call.user.idCode || member!.user === team.creator)
    refuse('只有创建人才能设置其他管理员', 'team.forbidden')
  call.db.run('UPDATE teamMembers SET leader = ?, changedAt = ? WHERE idCode = ?', leader, Date.now(), member!.idCode)
  showMembers(call.server, team.idCode)
}
answer(setLeader, call => lead(call, true))
answer(unsetLeader, call => lead(call, false))
