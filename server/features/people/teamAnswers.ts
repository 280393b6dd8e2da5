import { initAccount } from '@/model/auth'
import { getMyTeams, registerTeam, setTeamName, unregisterTeam } from '@/model/teams'
import { answer, refuse } from '../../answers'
import { rewritten } from '../../rewritten'
import { notify } from '../chat/notices'
import { endRequests, endTeam } from './teamEnds'
import { addTeam, membersOf, needTeam, showMembers, teamsOf, teamToLead } from './teams'

const nameIn = (vars: { name?: string }) => vars.name?.trim() || refuse('名称不能为空')

answer(getMyTeams, ({ server, user }) => teamsOf(server, user.idCode))
answer(registerTeam, call => addTeam(call, nameIn(call.vars)))

answer(setTeamName, call => {
  const { team } = teamToLead(call, call.object.idCode)
  if (team.knowledge) refuse('服务号改名请在管理后台申请', 'team.forbidden')
  const name = rewritten(team.name, nameIn(call.vars), call.vars._base?.name)
  call.db.run('UPDATE teams SET name = ? WHERE idCode = ?', name, team.idCode)
  showMembers(call.server, team.idCode)
})

answer(unregisterTeam, call => {
  const { server, user } = call
  const { team } = teamToLead(call, call.object.idCode)
  const members = membersOf(server, team.idCode).map(member => member.user)
  endTeam(server, team.idCode, user.idCode)
  endRequests(server, members)
  notify(server, members, {
    creator: user.idCode,
    title: `工作间已解散：${team.name}`,
    changes: team.idCode,
    isOut: true,
  })
})

answer(initAccount, call => needTeam(call))
