import { bff } from './codes'
import type { ObjectRecord, UserRecord } from './objects'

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
  /** absent until loaded */
  members?: MemberRecord[]
}

/** A partner of the signed-in user, with the user's own note on the name. */
export interface FriendRecord {
  idCode: string
  classCodes?: string[]
  user: UserRecord
  remarkName?: string
}

export const getMyTeams = bff<void, TeamRecord[]>('kelbo.config.admin.team.bff.team.getMyTeamsWithState')
