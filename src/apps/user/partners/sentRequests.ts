import { SentState, type FriendRequestRecord } from '@/model/partners'

/** 138****0001 */
export const hidePhone = (phone = '') => `${phone.slice(0, 3)}****${phone.slice(-4)}`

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
