import { initAccount } from '../../../src/model/auth'
import { newIdCode } from '../../../src/model/objects'
import { getMyTeams, registerTeam, setTeamName, TeamClass, unregisterTeam } from '../../../src/model/teams'
import { answer, refuse, type Call } from '../../answers'
import { TEAM, teamsOf, teamToLead } from './teams'

function addTeam({ db, user }: Pick<Call, 'db' | 'user'>, name: string) {
  const [idCode, now] = [newIdCode(TEAM), Date.now()]
  db.transaction(() => {
    db.run('INSERT INTO teams (idCode, name, creator, createTime) VALUES (?, ?, ?, ?)', idCode, name, user.idCode, now)
    db.run(
      'INSERT INTO teamMembers (idCode, team, user, leader, changedAt) VALUES (?, ?, ?, 1, ?)',
      newIdCode(TeamClass.Member),
      idCode,
      user.idCode,
      now,
    )
  })
  return { idCode }
}

const nameIn = (vars: { name?: string }) => vars.name?.trim() || refuse('名称不能为空')

answer(getMyTeams, ({ server, user }) => teamsOf(server, user.idCode))
answer(registerTeam, call => addTeam(call, nameIn(call.vars)))

answer(setTeamName, call => {
  const { team } = teamToLead(call, call.object.idCode)
  call.db.run('UPDATE teams SET name = ? WHERE idCode = ?', nameIn(call.vars), team.idCode)
})

/** The team's own row stays, since its events still name it. */
answer(unregisterTeam, call => {
  const { team } = teamToLead(call, call.object.idCode)
  const { db } = call
  db.transaction(() => {
    db.run('UPDATE teamMembers SET left = 1, changedAt = ? WHERE team = ?', Date.now(), team.idCode)
    db.run(
      'UPDATE teamInvitations SET state = ? WHERE team = ? AND state = ?',
      TeamClass.Cancelled,
      team.idCode,
      TeamClass.Inviting,
    )
  })
})

/** Nobody can begin anything without a workspace. */
answer(initAccount, call => {
  if (!teamsOf(call.server, call.user.idCode).length) addTeam(call, `${call.user.name}的团队`)
})
