import { EventRight, MemberClass } from '@/model/eventClasses'
import { isGranted, type DEvent, type EventMember, type Invitation } from '@/model/events'
import { isClass, type UserRecord } from '@/model/objects'
import type { MemberRecord } from '@/model/teams'
import { $utils } from '@/services'

type MaybeEvent = Partial<DEvent> | null | undefined
type MaybeMember = Partial<MemberRecord> | null | undefined
type User = Pick<UserRecord, 'idCode'>

const me = (): User => $utils.DC.getSubject()
const loadedMembers = (event: MaybeEvent) => (event?.members?.length ? event.members : undefined)

const hasRole = (classCode: string) => (member: MaybeMember) => !!member && isClass(member, classCode)
const isMemberOwner = hasRole(MemberClass.Owner)
const isMemberExecutor = hasRole(MemberClass.Executor)

const getMember = (event: MaybeEvent, user: User = me()) =>
  event ? (loadedMembers(event) ? event.members!.find(member => member.user?.idCode === user.idCode) : null) : null

/** List rows carry their owners and executors beside the members, which they lack. */
const firstOf = (role: (member: MaybeMember) => boolean, row: '_owner' | '_executor') => (event: MaybeEvent) =>
  (loadedMembers(event) ? event!.members!.find(role) : event?.[row]?.[0]) ?? null

const hasUser =
  (role: (member: MaybeMember) => boolean, row: '_owner' | '_executor') =>
  (event: MaybeEvent, user: User = me()): boolean =>
    loadedMembers(event)
      ? role(getMember(event, user))
      : !!event?.[row]?.some(member => member.user?.idCode === user.idCode)

const isNamed = (name?: string): name is string => !!name && !$utils.QNUserCache.isUnregistered(name)

/** Who was asked by a number that nobody has yet can't answer before he has registered. */
const waitsForAccount = ({ user }: { user: UserRecord }) =>
  $utils.QNUserCache.isUnregistered($utils.QNUserCache.getUserName(user))

const getMemberPhone = (member: MaybeMember) => member?.phone || $utils.QNUserCache.getUserPhone(member?.user)

/** People who haven't registered yet are shown by the name or phone that the inviter gave. */
function getMemberName(member: MaybeMember) {
  const cached = $utils.QNUserCache.getUserName(member?.user)
  if (isNamed(cached)) return cached
  return isNamed(member?.name) ? member.name : member?.remarkName || getMemberPhone(member)
}

const rankOf = (member: EventMember) => (isMemberOwner(member) ? 1 : isClass(member, MemberClass.EventMember) ? 3 : 99)

function moveTo<Item>(list: Item[], from: number, to: number) {
  list.splice(to, 0, ...list.splice(from, 1))
}

const byName = new Intl.Collator('zh-CN')
/** Owners, members, others, each by name. With `ownerFirst` the signed-in user follows the owner. */
function sortMembers(list: EventMember[], ownerFirst = false) {
  const keys = new Map(list.map(member => [member, { rank: rankOf(member), name: getMemberName(member) }]))
  list.sort((a, b) => {
    const [left, right] = [keys.get(a)!, keys.get(b)!]
    return left.rank - right.rank || byName.compare(left.name, right.name)
  })
  if (!ownerFirst) return
  const owner = list.findIndex(isMemberOwner)
  if (owner > 0) moveTo(list, owner, 0)
  const own = list.findIndex(member => member.user?.idCode === me().idCode)
  if (own >= 2) moveTo(list, own, 1)
}

function concatMembers(members?: EventMember[] | null, invitations?: Invitation[] | null) {
  if (!members || !invitations) return undefined
  const present = new Set(members.map(member => member.user?.idCode))
  const invited = invitations
    .filter(({ user }) => user?.idCode && !present.has(user.idCode))
    .map(({ idCode, classCodes, remarkName, user }) => ({ idCode, classCodes, remarkName, user: user! }))
  return [...members, ...invited]
}

const isOwnerOf = hasUser(isMemberOwner, '_owner')

export const memberUtils = {
  getMember,
  getExecutor: firstOf(isMemberExecutor, '_executor'),
  getOwner: firstOf(isMemberOwner, '_owner'),
  isMemberOf: (event: MaybeEvent, user?: User) => !!getMember(event, user),
  isShowMemberOf(event: MaybeEvent, user?: User) {
    const member = getMember(event, user)
    return !!member && (isMemberExecutor(member) || !isMemberOwner(member))
  },
  isOwnerOf,
  /** Whoever owns an event leads all that stands in it. */
  leads: (event: MaybeEvent) => isOwnerOf(event) || isGranted(event, EventRight.editMembers),
  isExecutorOf: hasUser(isMemberExecutor, '_executor'),
  isMemberOwner,
  isMemberExecutor,
  isMemberAuditor: hasRole(MemberClass.Auditor),
  isMemberObserver: hasRole(MemberClass.Observer),
  getMemberName,
  waitsForAccount,
  getMemberPhone,
  getMemberAvatar: (member: MaybeMember) => member?.avatar || $utils.QNUserCache.getUserAvatar(member?.user),
  sortMembers,
  concatMembers,
  haveOthers: (event: MaybeEvent) =>
    !!event?.invitations?.length || (loadedMembers(event)?.length ?? event?._memberCount?.count ?? 0) > 1,
}
