import type { DEvent } from '@/model/events'
import type { UserRecord } from '@/model/objects'
import { $utils } from '@/services'
import { memberUtils } from './members'

type MaybeEvent = Partial<DEvent> | null | undefined

const IDEOGRAPHIC_SPACE = '\u3000'

/** Who stands for an event, and how many there are. List rows name a leader, loaded members have none. */
function peopleOf(event: Partial<DEvent>) {
  const loaded = !!event.members?.length
  return {
    leader: loaded ? undefined : event.leader?.user,
    executor: memberUtils.getExecutor(event)?.user,
    owner: memberUtils.getOwner(event)?.user ?? event.creator,
    count: loaded ? event.members!.length + (event.invitations?.length ?? 0) : (event._memberCount?.count ?? 0),
  }
}

const isMe = (user?: UserRecord) => user?.idCode === $utils.DC.getSubject().idCode

export const leaderUtils = {
  getMembersShow(event: MaybeEvent): string {
    if (!event?.idCode) return ''
    const { leader, executor, owner, count } = peopleOf(event)
    const others = count > 1 ? ` 等${count}人` : ''
    const first = leader ?? executor ?? (others || !isMe(owner) ? owner : undefined)
    return first ? (first.name ?? '') + others : ''
  },
  getShowLeader(event: MaybeEvent): Partial<UserRecord> {
    if (!event?.idCode) return {}
    const { leader, executor, owner, count } = peopleOf(event)
    return leader ?? executor ?? (count > 1 || !isMe(owner) ? owner : undefined) ?? {}
  },
  getShowOwner: (event: MaybeEvent) => (event?.idCode ? peopleOf(event).owner : null),
  getExecutorsShow(event: MaybeEvent): string {
    if (!event?.idCode) return ''
    const executors = event.members?.length ? event.members.filter(memberUtils.isMemberExecutor) : event._executor
    return (executors ?? []).map(({ user }) => user?.name ?? '').join(IDEOGRAPHIC_SPACE)
  },
}
