import { TeamClass } from '@/model/teams'
import type { TeamServer } from '../../teamServer'
import { notify } from '../chat/notices'
import { endApprovals } from '../contents/approvalSteps'
import { endAudits } from '../contents/auditLeaving'
import { endContracts } from '../contracts/leaving'
import { endSteps } from '../templates/flowSteps'
import { showMembers, type TeamRow } from './teams'

/** What waits for people in events that they can't open any more, such as those that were open to a workspace alone. */
export function endRequests(server: TeamServer, users: string[]) {
  endApprovals(server, users)
  endAudits(server, users)
  endContracts(server, users)
}

/** The team's own row stays, since its events still name it. Nobody belongs to it, waits for it or finds it any more. */
export function endTeam(server: TeamServer, team: string, by: string) {
  const { db } = server
  const now = Date.now()
  db.run('UPDATE teamMembers SET left = 1, changedAt = ? WHERE team = ? AND left = 0', now, team)
  db.run(
    'UPDATE teamInvitations SET state = ?, changedAt = ? WHERE team = ? AND state = ?',
    TeamClass.Cancelled,
    now,
    team,
    TeamClass.Inviting,
  )
  db.run('DELETE FROM learners WHERE team = ?', team)
  db.run("UPDATE teams SET company = 0, knowledge = '' WHERE idCode = ?", team)
  endSteps(server, team, by)
}

/** Takes somebody out of all his teams. What he made goes to an administrator, else to any other member. */
export function leaveTeams(server: TeamServer, user: string) {
  const { db } = server
  const teams = db.all<{ team: string }>('SELECT team FROM teamMembers WHERE user = ? AND left = 0', user)
  db.run('UPDATE teamMembers SET left = 1, changedAt = ? WHERE user = ? AND left = 0', Date.now(), user)
  for (const { team } of teams) showMembers(server, team)
  for (const { idCode: team, name } of db.all<TeamRow>('SELECT * FROM teams WHERE creator = ?', user)) {
    const heir = db.get<{ user: string }>(
      'SELECT user FROM teamMembers WHERE team = ? AND left = 0 ORDER BY leader DESC, idCode LIMIT 1',
      team,
    )
    if (!heir) {
      endTeam(server, team, user)
      continue
    }
    db.run('UPDATE teams SET creator = ? WHERE idCode = ?', heir.user, team)
    db.run('UPDATE teamMembers SET leader = 1, changedAt = ? WHERE team = ? AND user = ?', Date.now(), team, heir.user)
    notify(server, heir.user, { creator: user, title: `由您接管工作间：${name}` })
  }
}
