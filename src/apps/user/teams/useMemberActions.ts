import { underMark, whileLoading } from '@/components/page/underMark'
import { usePage } from '@/kit/pages'
import { modal, toast } from '@/kit/voices'
import { getMemberProjects, setLeader, TeamClass, unsetLeader, type MemberRecord } from '@/model/teams'
import { DEventUtils } from '@/event/utils'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import type { MemberSelectResult, MemberSelectVars } from '../contacts/protocol'
import { aboutTeam } from './aboutTeam'
import { teamsChanged } from './actions'
import { showAddTeamMembers } from './dialogActions'
import { cancelInvitations } from './invitationActions'
import { delTeamMembers } from './memberActions'
import { isInvited, ownRow, type RowAction } from './memberRules'
import type { useTeam } from './useTeam'

const { DC, isSameQNObject, qnLogs, uiService } = $utils

/** What administrators do with a workspace's people, and how a member leaves. */
export function useMemberActions({ team, rows, asked, reload }: ReturnType<typeof useTeam>) {
  const page = usePage()

  async function makeLeader(row: MemberRecord, wanted: boolean) {
    try {
      await uiService.executeBffAction(wanted ? setLeader : unsetLeader, { object: row })
    } catch (error) {
      return showFailure(error)
    }
    const others = row.classCodes?.filter(code => code !== TeamClass.Leader) ?? []
    row.classCodes = wanted ? [...others, TeamClass.Leader] : others
    await reload()
  }

  const takeOut = (row: MemberRecord) =>
    isInvited(row)
      ? cancelInvitations({ ...aboutTeam(team.value), vars: { invitations: [row] } })
      : delTeamMembers({ ...aboutTeam(team.value), vars: { teamMemberList: [row] } })

  /** Whoever leaves the workspace stays a member of its projects. */
  async function whatStays(row: MemberRecord) {
    if (isInvited(row)) return
    const asked = uiService.executeBffAction(getMemberProjects, { ...aboutTeam(team.value), vars: { member: row } })
    const { result: count } = await whileLoading(() => asked)
    const who = isSameQNObject(row.user, DC.getSubject()) ? '您' : '该成员'
    return count ? `${who}仍会留在其中 ${count} 个项目里，可以继续查看` : undefined
  }

  async function remove(row: MemberRecord, question: string) {
    let content: string | undefined
    try {
      content = await whatStays(row)
    } catch (error) {
      return showFailure(error)
    }
    const { confirm } = await modal({ title: question, content, cancelText: '否', confirmText: '是' })
    if (!confirm) return
    if (!(await underMark(() => takeOut(row), '执行中...'))) return
    // who is no member any more can't be shown the others
    if (isSameQNObject(row.user, DC.getSubject())) {
      void teamsChanged().catch(error => qnLogs.log('teamsChanged', error))
      return page.close()
    }
    team.value.members = team.value.members?.filter(({ user }) => !isSameQNObject(user, row.user))
    await reload()
  }

  function run(action: RowAction, row: MemberRecord) {
    if (action === '移除') return remove(row, `确定要移除成员 ${DEventUtils.getMemberName(row)} ？`)
    return makeLeader(row, action === '设为管理员')
  }

  function leave() {
    const own = ownRow(team.value, DC.getSubject())
    if (!own) return
    if (isSameQNObject(team.value.creator, own.user)) return toast('创建人不能直接退出团队')
    return remove(own, '确定要退出团队？')
  }

  /** `picker`: the dialog that asks whom, in place of the usual one */
  async function invite(picker?: MemberSelectVars['picker']) {
    const onConfirm = ({ persons }: MemberSelectResult) =>
      (asked.value = persons.map(({ user }) => ({ classCodes: [TeamClass.Invitation], user })))
    try {
      await showAddTeamMembers({
        object: team.value,
        sender: page,
        vars: { picker, persons: rows.value, options: { excludeChecked: true } },
        events: { onConfirm },
      })
    } catch (error) {
      showFailure(error)
    }
    asked.value = []
  }

  return { run, leave, invite }
}
