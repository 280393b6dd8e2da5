import { MemberClass } from '@/model/eventClasses'
import { isClass } from '@/model/objects'
import type { TeamRecord } from '@/model/teams'
import { answerOf } from '@/services/dialogs'
import type { CallParams } from '@/services/params'
import { FILTER_MODE_TEAM_ADD } from '../contacts/groupRanges'
import type { MemberSelectVars, SelectRow } from '../contacts/protocol'
import { addChosen } from '../contacts/addChosen'
import { showSelectContactList } from '../contacts/showSelectContactList'
import { aboutTeam } from './aboutTeam'
import { nameTeam } from './dialogs'
import { cancelInvitations } from './invitationActions'
import { addTeamMembers, delTeamMembers, loadTeamMembers } from './memberActions'
import { registerTeam } from './actions'

/** Asks for a name and makes a workspace of it. Rejects without a reason when the user leaves. */
export async function showRegisterTeam(): Promise<{ result?: TeamRecord }> {
  return registerTeam({ vars: await answerOf(nameTeam, {}) })
}

/** Lets the user choose whom to invite into a team. Rejects without a reason when he leaves. */
export async function showAddTeamMembers(
  params: CallParams<MemberSelectVars> & { object: TeamRecord },
): Promise<TeamRecord> {
  const { object, sender, events, vars: wanted } = params
  const vars: MemberSelectVars = {
    selectType: 'checkBox',
    persons: object.members,
    options: { excludeSelf: true, excludeChecked: true },
    groupOptions: { filterMode: FILTER_MODE_TEAM_ADD },
    ...wanted,
  }
  const add = (persons: SelectRow[]) =>
    addTeamMembers({ ...aboutTeam(object), vars: { personList: persons.map(({ user }) => user) } })
  await addChosen({ object, sender, vars }, '添加团队成员', add, answer => events?.onConfirm?.(answer))
  return loadTeamMembers({ object })
}

/** Lets the user choose who leaves a team, invitations included. Rejects without a reason when he names nobody. */
export async function showDelTeamMembers(
  params: CallParams<MemberSelectVars> & { object: TeamRecord },
): Promise<TeamRecord> {
  const { object, sender, events, vars } = params
  const title = '删除团队成员'
  const answer = await showSelectContactList(
    { object, sender, vars: { ...vars, picker: 'user/dialogs/DlgSelectTeamMember' } },
    title,
  )
  if (!answer.persons.length) return Promise.reject()
  events?.onConfirm?.(answer)
  const team = aboutTeam(object)
  const isMember = (row: SelectRow) => isClass(row, MemberClass.Member)
  const teamMemberList = answer.persons.filter(isMember)
  const invitations = answer.persons.filter(row => !isMember(row))
  if (teamMemberList.length) await delTeamMembers({ ...team, vars: { teamMemberList } })
  if (invitations.length) await cancelInvitations({ ...team, vars: { invitations } })
  return loadTeamMembers({ object })
}
