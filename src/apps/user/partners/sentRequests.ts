import { DEventUtils } from '@/event/utils'
import { SentState, type FriendRequestRecord } from '@/model/partners'

/** 138****0001; whoever has registered by mail has no number. */
export const hidePhone = (phone = '') => phone && `${phone.slice(0, 3)}****${phone.slice(-4)}`

/** Whoever has no account yet is called as the user's phone book has him. */
export const invitedName = ({ receiver, remarkName }: Pick<FriendRequestRecord, 'receiver' | 'remarkName'>) =>
  DEventUtils.getMemberName({ user: receiver, remarkName })

/** What the user has asked others, as he goes on with it. Who said yes is a partner and stands elsewhere. */
export function sortSent(requests: FriendRequestRecord[]) {
  const { open, accepted } = SentState
  return {
    open: requests.filter(({ state }) => state === open),
    ended: requests.filter(({ state }) => state !== open && state !== accepted),
  }
}

const endings: Record<number, string> = { [SentState.refused]: '已拒绝', [SentState.expired]: '已过期' }
export const endingOf = ({ state }: FriendRequestRecord) => endings[state] ?? ''
