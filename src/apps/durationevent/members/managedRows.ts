import { MAX_MEMBER_COUNT_KEY } from '@/model/constants'
import { EventRight, MemberClass } from '@/model/eventClasses'
import { isDenied, type DEvent, type EventMember } from '@/model/events'
import { isClass, type UserRecord } from '@/model/objects'
import { $utils } from '@/services'
import { DEventUtils } from '@/event/utils'

/** as many as the server lets one event have */
export const mostMembers = () => Number($utils.uiService.getGlobalSetting(MAX_MEMBER_COUNT_KEY)) || Infinity

/** A member, an invitation, or the user himself where he may join. */
export type ManagedRow = Omit<EventMember, 'idCode'> & { idCode?: string }

const asOwner = (member: ManagedRow): ManagedRow => ({
  ...member,
  classCodes: [...(member.classCodes ?? []), MemberClass.Owner],
})

/** Older events have no owner among their members: their creator stands for him. */
function withOwner(members: ManagedRow[], creator?: UserRecord): ManagedRow[] {
  if (!creator || members.some(DEventUtils.isMemberOwner)) return members
  const isCreator = ({ user }: ManagedRow) => user.idCode === creator.idCode
  if (members.some(isCreator)) return members.map(member => (isCreator(member) ? asOwner(member) : member))
  return [asOwner({ user: creator }), ...members]
}

/** Everybody in an event and everybody invited: the owner, the user, the others by their roles and names. */
export function managedRows(event: DEvent, user: UserRecord, showOwner: boolean): ManagedRow[] {
  const members = withOwner(event.members ?? [], event.creator).filter(
    member => showOwner || !DEventUtils.isMemberOwner(member),
  )
  const mayJoin = event.settings?.allowJoinBySelf && !isDenied(event, EventRight.joinBySelf)
  if (mayJoin && !DEventUtils.isMemberOf(event, user) && !members.some(isRowOf(user))) members.push({ user })
  const rows = DEventUtils.concatMembers(members as EventMember[], event.invitations ?? [])!
  DEventUtils.sortMembers(rows, true)
  return rows
}

/** Everybody in an event as they came, after its owner. Where nobody is that, its creator stands for him. */
export function plainRows({ members = [], creator }: DEvent, showOwner: boolean): ManagedRow[] {
  const others = members.filter(member => !DEventUtils.isMemberOwner(member))
  if (!showOwner) return others
  const owners: ManagedRow[] = members.filter(DEventUtils.isMemberOwner)
  return [...(owners.length || !creator ? owners : [asOwner({ user: creator })]), ...others]
}

const isRowOf = (user: UserRecord) => (row: ManagedRow) => row.user.idCode === user.idCode

export const isInvited = (row: ManagedRow) => isClass(row, MemberClass.Invitation)
export const isLive = (row: ManagedRow) => isClass(row, MemberClass.Member) || DEventUtils.isMemberOwner(row)
/** Without an id it is nobody's membership: the user may join here. */
export const joinsHere = (row: ManagedRow) => !row.idCode && !DEventUtils.isMemberOwner(row)

export const tagsOf = (row: ManagedRow) => [
  ...(DEventUtils.isMemberOwner(row) ? [{ text: '创建人', tone: 'blue' as const }] : []),
  ...(DEventUtils.isMemberAuditor(row) ? [{ text: '审核人', tone: 'amber' as const }] : []),
  ...(isInvited(row) ? [{ text: '邀请中', tone: 'grey' as const }] : []),
]
