import { whenStill } from '@/kit/idle'
import { getBeingId } from '@/model/objects'
import type { FriendRecord } from '@/model/teams'
import { $utils } from '@/services'
import { eventCopies } from '@/services/eventCopies/eventCopies'
import { copied } from '@/services/eventCopies/eventMerge'

const { DC, qnLogs, QNUserCache } = $utils

interface Kept {
  friendList: FriendRecord[]
  _updateTime: number
}
const keyOf = () => `${getBeingId(DC.getSubject())}/partners`

/** Partners as they were at the last start, so that only what changed since has to come. */
export async function recallPartners(): Promise<void> {
  if (QNUserCache.friendUpdateTime) return
  const key = keyOf()
  try {
    const kept = await eventCopies.get<Kept>(key)
    if (!kept || key !== keyOf() || QNUserCache.friendUpdateTime) return
    QNUserCache.recallFriends(kept)
  } catch (error) {
    qnLogs.log('读取伙伴缓存出错', error)
  }
}

/** Nobody waits for it. */
export function keepPartners() {
  const { friends: friendList, friendUpdateTime: _updateTime } = QNUserCache
  whenStill(() => {
    // there may be newer ones by now, or another user
    if (friendList !== QNUserCache.friends) return
    const kept: Kept = copied({ friendList, _updateTime })
    eventCopies.set(keyOf(), kept).catch(error => qnLogs.log('保存伙伴缓存出错', error))
  })
}
