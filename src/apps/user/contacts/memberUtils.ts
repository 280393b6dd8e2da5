import { MemberClass } from '@/model/eventClasses'
import { getBeingId, isClass, type UserRecord } from '@/model/objects'
import { TeamClass } from '@/model/teams'
import { DEventUtils } from '@/event/utils'
import { $utils } from '@/services'
import type { Person, SelectOptions, SelectRow } from './protocol'

const { getMemberAvatar, getMemberName, getMemberPhone } = DEventUtils
const me = () => $utils.DC.getSubject()

/** creator, leader or owner, member, everybody else */
function rankOf(member: Person) {
  if (member.isCreator) return 1
  if (isClass(member, TeamClass.Leader) || isClass(member, MemberClass.Owner)) return 2
  return isClass(member, TeamClass.Member) || isClass(member, MemberClass.EventMember) ? 3 : 99
}

const byName = new Intl.Collator('zh-CN')
/** Each is looked at once, since there may be thousands. */
function inOrder<Member extends Person>(members: Member[]): Member[] {
  return members
    .map(member => ({ member, rank: rankOf(member), name: getMemberName(member) }))
    .sort((one, two) => one.rank - two.rank || byName.compare(one.name, two.name))
    .map(({ member }) => member)
}

/** Who a row stands for. */
export const personOf = (row: Person) => getBeingId(row.user ?? row)

const buildCheckedMap = (persons: Person[] = []) =>
  new Map(persons.filter(personOf).map(person => [personOf(person), person]))
export type CheckedMap = ReturnType<typeof buildCheckedMap>

function withSelf(members: Person[]): Person[] {
  const { idCode, name, avatar, phone } = me()
  const isThere = members.some(({ user }) => user?.idCode === idCode)
  return isThere ? members : [{ user: { idCode, name, avatar, phone } }, ...members]
}

const ALWAYS_ON = { on: true, disableSwitch: true }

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
  return (options.includeSelf ? withSelf(members) : members).filter(isOffered).map((member): SelectRow => ({
    ...member,
    img: getMemberAvatar(member),
    title: getMemberName(member),
    checked: checked.has(personOf(member)),
    ...(options.showSwitch && (options.includeSelf && member.user.idCode === me().idCode ? ALWAYS_ON : { on: false })),
  }))
}

/** The chosen rows as their opener gets them. */
const withRoles = (rows: SelectRow[]) =>
  rows.map(row => (row.on ? { ...row, roleClassCode: MemberClass.Executor } : row))

/** How lists of people name, order and offer them. */
export const memberUtils = {
  getMemberName,
  getMemberPhone,
  sortMembers: inOrder,
  buildCheckedMap,
  buildMemberList,
  withRoles,
}
