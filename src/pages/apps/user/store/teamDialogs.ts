/*
 * Leads the user through a dialog and passes his answer on to the server calls for teams. Leaving
 * a dialog rejects before anything is created or added, because those calls stand behind the
 * awaited answer.
 */
import { hideLoading, showLoading } from '@/kit/voices'
import type { TeamRecord } from '@/model/teams'
import { askDialog } from '@/services/dialogs'
import type { CallParams } from '@/services/params'
import { FILTER_MODE_TEAM_ADD } from '../contacts/groupRanges'
import type { MemberSelectVars } from '../contacts/protocol'
import { showSelectContactList } from '../contacts/showSelectContactList'
import { addTeamMembers, loadTeamMembers } from './teamMembers'
import { registerTeam } from './teams'

/** Asks for a name and makes a workspace of it. Rejects without a reason when the user leaves. */
export async function showRegisterTeam({ sender }: CallParams = {}): Promise<{ result?: TeamRecord }> {
  const title = '创建'
  const view = { viewPath: 'user/dialogs/DlgRegisterTeam', title }
  const vars = await askDialog<{ name: string }>({ sender, view }, { size: 'middle', title })
  return registerTeam({ vars })
}

/** Lets the user choose whom to invite into a team. Rejects without a reason when he leaves. */
export async function showAddTeamMembers(
  params: CallParams<MemberSelectVars> & { object: TeamRecord },
): Promise<TeamRecord> {
  const { object, sender, events, vars: wanted } = params
  // What the caller wants replaces whole fields: options of his own push out both exclusions, even
  // if they name only one.
  const vars: MemberSelectVars = {
    selectType: 'checkBox',
    persons: object.members,
    options: { excludeSelf: true, excludeChecked: true },
    groupOptions: { filterMode: FILTER_MODE_TEAM_ADD },
    ...wanted,
  }
  const answer = await showSelectContactList({ object, sender, vars }, '添加团队成员')
  // Told before the members are added, and also when nobody was picked.
  events?.onConfirm?.(answer)
  // An invitation or an empty choice adds nobody here; the members are loaded again all the same.
  if (answer.persons.length && !answer.isInvitation) {
    const { idCode, classCodes } = object
    showLoading('执行中...', { mask: true })
    try {
      const personList = answer.persons.map(({ user }) => user)
      await addTeamMembers({ object: { idCode, classCodes }, tenant: { idCode }, vars: { personList } })
    } finally {
      hideLoading()
    }
  }
  return loadTeamMembers({ object })
}
