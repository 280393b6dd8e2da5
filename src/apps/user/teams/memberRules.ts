import { isClass } from '@/model/objects'
import { TeamClass, type MemberRecord, type TeamRecord } from '@/model/teams'

export type RowAction = '设为管理员' | '取消管理员' | '移除'

interface Viewer {
  idCode: string
  isLeader: boolean
}

const isTeamLeader = (row?: MemberRecord) => isClass(row, TeamClass.Leader)
export const isInvited = (row: MemberRecord) => isClass(row, TeamClass.Invitation)
const isCreator = ({ creator }: TeamRecord, user: { idCode: string }) => creator?.idCode === user.idCode

/** The user's own row. The team brings it before its members are loaded. */
export const ownRow = ({ members, _memberMe }: TeamRecord, { idCode }: { idCode: string }) =>
  members?.length ? members.find(({ user }) => user.idCode === idCode) : _memberMe?.[0]

export const leads = (team: TeamRecord, user: { idCode: string }) => isTeamLeader(ownRow(team, user))

/**
 * What a viewer may do with a row. Nobody touches the creator's.
 *
 * | viewer                       | administrator      | member             | invited |
 * |------------------------------|--------------------|--------------------|---------|
 * | creator and administrator    | 取消管理员, 移除   | 设为管理员, 移除   | 移除    |
 * | administrator                | only himself: 移除 | 移除               | 移除    |
 * | anybody else                 |                    |                    |         |
 */
export function actionsOn(team: TeamRecord, row: MemberRecord, viewer: Viewer): RowAction[] {
  if (!viewer.isLeader || isCreator(team, row.user)) return []
  if (isInvited(row)) return ['移除']
  if (isCreator(team, viewer)) return [isTeamLeader(row) ? '取消管理员' : '设为管理员', '移除']
  return isTeamLeader(row) && row.user.idCode !== viewer.idCode ? [] : ['移除']
}

export function labelOf(team: TeamRecord, row: MemberRecord) {
  if (isCreator(team, row.user)) return { text: '创建人', tone: 'amber' } as const
  if (isTeamLeader(row)) return { text: '管理员', tone: 'blue' } as const
  if (isInvited(row)) return { text: '邀请中', tone: 'grey' } as const
  return undefined
}
