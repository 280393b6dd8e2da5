import type { PageAddress } from '@/apps/views'
import type { UserRecord } from '@/model/objects'
import type { MemberRecord } from '@/model/teams'
import type { GroupCode } from './groupRanges'

/** Whoever can stand in a list: a member, a partner, somebody who was picked lately. */
export type Person = Partial<MemberRecord>

/** A person as a list shows it, with the user's ticks. */
export type SelectRow = Person & {
  user: UserRecord
  img: string
  title: string
  checked: boolean
  /** he is to carry out the work; absent where that isn't asked */
  on?: boolean
  disableSwitch?: boolean
  /** the role that follows from it */
  roleClassCode?: string
}

/** Who of a source is offered. */
export interface SelectOptions {
  /** the signed-in user comes first where the source lacks him */
  includeSelf?: boolean
  excludeSelf?: boolean
  excludeOwner?: boolean
  ownerClass?: string
  /** no invitations */
  onlyMember?: boolean
  memberClass?: string
  /** who is chosen already isn't offered again, instead of standing there ticked */
  excludeChecked?: boolean
  /** whoever is chosen has a switch that puts the work on his to-do list */
  showSwitch?: boolean
  /** offered beside other sources: the event's own members, inviting by number */
  showEventMember?: boolean
  showInvite?: boolean
}

/** What every dialog that lets the user choose people takes as its `vars`. */
export interface MemberSelectVars {
  /** the dialog that asks, in place of the one that has everybody in groups */
  picker?: PageAddress
  /** who is chosen already */
  persons?: Person[]
  /** who is ticked at first, as the user left them; `options` keep none of them out */
  ticked?: SelectRow[]
  /** "radio": one person; any other text: several; without one nobody can be ticked */
  selectType?: string
  /** how many there may be in all; 0 is no limit */
  limitCount?: number
  /** without anybody there is no answer */
  needsSomebody?: boolean
  options?: SelectOptions
  groupOptions?: { filterMode?: number; ranges?: GroupCode[]; activeGroup?: string }
  /** whose members are offered: these teams only, or all but these */
  teamOptions?: { filterMode?: number; ranges?: string[] }
  /** ready rows, instead of a team's members */
  members?: Person[]
}

export interface MemberSelectResult {
  persons: SelectRow[]
  checkAll?: boolean
  /** they were asked by phone number and aren't there yet */
  isInvitation?: boolean
  /** then: who was ticked beside them */
  ticked?: SelectRow[]
}
