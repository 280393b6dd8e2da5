/*
 * Turns raw member records into the rows that lists of people show, and answers who belongs to a
 * team or an event and in which role. A person is known by the id of the nested user or, without
 * one, of the row itself; ticks and exclusions both go by this key. buildMemberList first adds the
 * user's own row if asked, then filters, then copies each row that is left with picture, name and
 * tick.
 */
import { MemberClass } from '@/model/eventClasses'
import { getBeingId, isClass, type UserRecord } from '@/model/objects'
import { TeamClass, type MemberRecord } from '@/model/teams'
import { DEventUtils } from '@/pages/apps/durationevent/utils'
import { $utils } from '@/services'
import type { Person, SelectOptions, SelectRow } from './protocol'

const { getMemberAvatar, getMemberName, getMemberPhone } = DEventUtils
const me = () => $utils.DC.getSubject()

interface WithMembers {
  members?: MemberRecord[]
  _memberMe?: MemberRecord[]
}

/** A user's row in a team or an event. Teams bring the signed-in user's own before their members are loaded. */
function getMember(object: WithMembers | null | undefined, user: { idCode: string } = me()) {
  // Once members are loaded only they count: somebody absent from them gets undefined, even if
  // _memberMe has a row.
  if (object?.members?.length) return object.members.find(member => member.user.idCode === user.idCode)
  return user.idCode === me().idCode ? object?._memberMe?.[0] : undefined
}

const isTeamLeader = (member?: Person) => isClass(member, TeamClass.Leader)

/** creator, leader or owner, member, everybody else */
function rankOf(member: Person) {
  if (member.isCreator) return 1
  if (isClass(member, TeamClass.Leader) || isClass(member, MemberClass.Owner)) return 2
  return isClass(member, TeamClass.Member) || isClass(member, MemberClass.EventMember) ? 3 : 99
}

const byName = new Intl.Collator('zh-CN')
/**
 * Ranks decide first and names only break ties: an owner against a plain member gives 2 - 3 = -1
 * and stands before him, whatever they are called.
 */
const inOrder = (one: Person, two: Person) =>
  rankOf(one) - rankOf(two) || byName.compare(getMemberName(one), getMemberName(two))

/** Who a row stands for. */
export const personOf = (row: Person) => getBeingId(row.user ?? row)

/**
 * Persons without an id are dropped, and of two with the same id the later one stays.
 */
const buildCheckedMap = (persons: Person[] = []) =>
  new Map(persons.filter(personOf).map(person => [personOf(person), person]))
export type CheckedMap = ReturnType<typeof buildCheckedMap>

function withSelf(members: Person[], showSwitch?: boolean): Person[] {
  const { idCode, name, avatar, phone } = me()
  const locked = showSwitch ? { on: true, disableSwitch: true } : {}
  const isOwn = ({ user }: Person) => user?.idCode === idCode
  // An own row that is already there keeps its place and is locked in a copy; otherwise a new one
  // is put in front.
  if (members.some(isOwn)) return members.map(member => (isOwn(member) ? { ...member, ...locked } : member))
  return [{ user: { idCode, name, avatar, phone }, ...locked }, ...members]
}

/** Copies of the members as a list shows them, ticked when they are chosen already. */
function buildMemberList(members: Person[] = [], checked: CheckedMap = new Map(), options: SelectOptions = {}) {
  const ownerClass = options.ownerClass || MemberClass.Owner
  const memberClass = options.memberClass || MemberClass.Member
  const isOffered = (member: Person): member is Person & { user: UserRecord } =>
    !!member.user &&
    !(options.excludeSelf && member.user.idCode === me().idCode) &&
    !(options.excludeOwner && isClass(member, ownerClass)) &&
    !(options.onlyMember && !isClass(member, memberClass)) &&
    !(options.excludeChecked && checked.has(personOf(member)))
  // withSelf runs before the filter, so excludeSelf takes the own row out again even when
  // includeSelf is set.
  return (options.includeSelf ? withSelf(members, options.showSwitch) : members)
    .filter(isOffered)
    .map((member): SelectRow => ({
      ...member,
      img: getMemberAvatar(member),
      title: getMemberName(member),
      checked: checked.has(personOf(member)),
    }))
}

/** How every list of people reads, orders and offers them. */
export const memberUtils = {
  getMember,
  isMemberOf: (object?: WithMembers | null, user?: { idCode: string }) => !!getMember(object, user),
  isLeaderOf: (object?: WithMembers | null, user?: { idCode: string }) => isTeamLeader(getMember(object, user)),
  isTeamLeader,
  getMemberName,
  getMemberAvatar,
  getMemberPhone,
  compareMembers: inOrder,
  // Reorders the given array itself and returns nothing.
  sortMembers: (members: Person[]) => void members.sort(inOrder),
  buildCheckedMap,
  buildMemberList,
}
