import { MemberClass } from '@/model/eventClasses'
import { isClass } from '@/model/objects'
import type { InvitationRecord, MemberRecord } from '@/model/teams'
import type { PhonePerson } from './phonePeople'

/** An event or a team that people are invited into. */
export interface InvitedInto {
  idCode: string
  classCodes?: string[]
  members?: MemberRecord[]
  invitations?: InvitationRecord[]
}

interface Known {
  ownPhone?: string
  /** phone numbers */
  partners: Set<string>
  requested: Set<string>
  chosen: PhonePerson[]
}

const isChosen = ({ phone }: PhonePerson, { chosen }: Known) => chosen.some(person => person.phone === phone)

/** Why somebody can't be asked to be a partner; empty when he can. */
export function partnerMark(person: PhonePerson, known: Known) {
  if (person.phone === known.ownPhone) return '(自己)'
  if (known.partners.has(person.phone)) return '已添加'
  if (known.requested.has(person.phone)) return '已邀请'
  return isChosen(person, known) ? '已选择' : ''
}

/** The same for an event or a team. */
export function memberMark(person: PhonePerson, known: Known, { members, invitations }: InvitedInto) {
  if (person.phone === known.ownPhone) return '(自己)'
  if (isChosen(person, known)) return '已选择'
  const isHim = ({ user }: Pick<MemberRecord, 'user'>) =>
    person.idCode ? user.idCode === person.idCode : user.phone === person.phone
  const row = members?.find(isHim)
  if (row) return isClass(row, MemberClass.Member) ? '已添加' : '已邀请'
  return invitations?.some(isHim) ? '已邀请' : ''
}
