import type { Based } from './based'
import { bff } from './codes'
import type { ObjectRecord, UserRecord } from './objects'

export const TeamClass = {
  Team: 'kelbo.admin.team.Team',
  /** has offices, where its members clock in */
  Company: 'kelbo.admin.company.Company',
  /** may put its templates into the market */
  TemplateProvider: 'morvane.platform.event.template.TemplateProvider',
  Member: 'kelbo.admin.team.TeamMember',
  Leader: 'kelbo.admin.team.TeamLeader',
  /** stands in lists of changes, so that the client drops the row */
  FormerMember: 'kelbo.admin.team.TeamMemberDeleted',
  Invitation: 'kelbo.admin.team.member.Invitation',
  Inviting: 'kelbo.admin.team.member.invitation.Inviting',
  Accepted: 'kelbo.admin.team.member.invitation.Accepted',
  Denied: 'kelbo.admin.team.member.invitation.Denied',
  Cancelled: 'kelbo.admin.team.member.invitation.Cancelled',
} as const

/** A user's membership in a team or an event; its class codes tell the role. */
export interface MemberRecord {
  idCode?: string
  classCodes?: string[]
  user: UserRecord
  isCreator?: boolean
  name?: string
  phone?: string
  avatar?: string
  remarkName?: string
  /** when the row last changed, despite its name */
  _updated_by?: string
}

/** Somebody who was asked to join a team and hasn't answered. */
export interface InvitationRecord {
  idCode: string
  classCodes: string[]
  user: UserRecord
  /** the name in the inviter's phone book */
  remarkName?: string
}

/** An invitation as the one who got it sees it. */
export interface ReceivedInvitation extends ObjectRecord {
  team: { idCode: string; name: string }
}

/** A workspace: the tenant of requests. */
export interface TeamRecord extends ObjectRecord {
  name: string
  logo?: string
  brief?: string
  remark?: string
  /** the user's membership is active */
  actived?: boolean
  /** the user's own member rows; the first decides whether the user leads the team */
  _memberMe?: MemberRecord[]
  _memberCount?: number
  enableAIServiceAgent?: boolean
  /** absent until loaded; open invitations stand among them */
  members?: MemberRecord[]
  /** up to which change the members are known, in milliseconds; 0 asks for all of them again */
  _updateTime?: number
}

/** Stands in lists of changes, so that the client drops the partner. */
export const FORMER_PARTNER = 'morvane.platform.user.FriendDeleted'

/** A partner of the signed-in user, with the user's own note on the name. */
export interface FriendRecord {
  idCode: string
  classCodes?: string[]
  user: UserRecord
  remarkName?: string
}

export const getMyTeams = bff<void, TeamRecord[]>('kelbo.config.admin.team.bff.team.getMyTeamsWithState')
export const registerTeam = bff<{ name: string }, { idCode: string }>(
  'kelbo.config.admin.team.bff.team.registerWithSubject',
)
export const setTeamName = bff<{ name: string } & Based<{ name: string }>>('kelbo.config.admin.team.bff.team.setName')
export const unregisterTeam = bff<unknown>('kelbo.config.admin.team.bff.team.unregister')

export const getTeamMembers = bff<unknown, MemberRecord[]>('kelbo.config.admin.team.bff.members.getTeamMembers')
/** What changed after a time, former members included. */
export const getUpdatedTeamMembers = bff<{ updateTime: string | Date }, MemberRecord[]>(
  'kelbo.config.admin.team.bff.members.getUpdatedTeamMembers',
)
export const removeMembers = bff<{ teamMemberList: MemberRecord[] }>('kelbo.config.admin.team.bff.members.del')
/** In how many of the workspace's projects somebody stays who leaves it. */
export const getMemberProjects = bff<{ member: MemberRecord }, number>(
  'kelbo.config.admin.team.bff.members.getProjectCount',
)
export const setLeader = bff<unknown>('kelbo.config.admin.team.bff.member.setLeader')
export const unsetLeader = bff<unknown>('kelbo.config.admin.team.bff.member.unsetLeader')

export const getTeamInvitations = bff<unknown, InvitationRecord[]>('kelbo.config.admin.team.bff.team.getInvitations')
/** What the user was asked himself and hasn't answered. */
export const getReceivedInvitations = bff<void, ReceivedInvitation[]>(
  'kelbo.config.admin.team.bff.member.invitation.getReceived',
)
/** Persons from the phone book have no id. */
export const inviteMembers = bff<{ personList: Partial<UserRecord>[] }>('kelbo.config.admin.team.bff.members.invite')
export const cancelInvitations = bff<{ invitations: Partial<InvitationRecord>[] }>(
  'kelbo.config.admin.team.bff.team.cancelInvitations',
)
export const acceptInvitation = bff<unknown>('kelbo.config.admin.team.bff.member.invitation.accept')
export const denyInvitation = bff<unknown>('kelbo.config.admin.team.bff.member.invitation.deny')
export const cancelInvitation = bff<unknown>('kelbo.config.admin.team.bff.member.invitation.cancel')
