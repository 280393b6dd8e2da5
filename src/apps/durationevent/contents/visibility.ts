import { Visibility } from '@/model/eventClasses'
import type { ContentLink, DEvent, EventMember } from '@/model/events'
import type { UserRecord } from '@/model/objects'
import { $utils } from '@/services'

type CheckedMember = EventMember & { checked: boolean }

const isMe = (user?: UserRecord) => user?.idCode === $utils.DC.getSubject().idCode

/** Older contents only say whether they are private. */
export function visibilityOf({ isPrivate, whiteList = [] }: { isPrivate?: unknown; whiteList?: UserRecord[] }): number {
  if (typeof isPrivate === 'number') return isPrivate
  if (!isPrivate) return Visibility.Public
  return whiteList.some(user => !isMe(user)) ? Visibility.WhiteList : Visibility.Private
}

/** Everybody else in the event, ticked when he is on the list. */
export const membersFor = (event: DEvent | undefined, { whiteList = [] }: Pick<ContentLink, 'whiteList'>) => {
  const listed = new Set(whiteList.map(({ idCode }) => idCode))
  const others = (event?.members ?? []).filter(({ user }) => !isMe(user))
  return $utils
    .sortBy(others, 'idCode')
    .map((member): CheckedMember => ({ ...member, checked: listed.has(member.user.idCode) }))
}
