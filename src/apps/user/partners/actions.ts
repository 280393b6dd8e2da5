import { modal } from '@/kit/voices'
import type { UserRecord } from '@/model/objects'
import * as codes from '@/model/partners'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'
import { userState } from '../state'
import { keepPartners, recallPartners } from './partnersKept'

const { dataService, DC, qnLogs, QNUserCache, uiService } = $utils

/** Failures leave the list as it was: whoever shows it goes on with what is known. */
async function bring(load: () => Promise<unknown>) {
  try {
    await load()
  } catch (error) {
    qnLogs.log('加载伙伴出错', error)
  }
}
const isStill = (user: string) => DC.getSubject().idCode === user

export const loadFriends = (): Promise<void> =>
  bring(async () => {
    const _updateTime = Date.now()
    const { idCode } = DC.getSubject()
    const { result } = await uiService.query({ templateCode: codes.getPartners }, { vars: { idCode } })
    if (!isStill(idCode)) return
    await QNUserCache.initFriends({ friendList: result ?? [], _updateTime })
    keepPartners()
  })

/** The phone's clock and the server's may differ, and what changed in between must not be missed for ever. */
const CLOCKS_DIFFER_MS = 86_400_000

/** Asks for what changed since the last time, be it before this start. */
export const updateFriends = ({ quiet }: CallParams = {}): Promise<void> =>
  bring(async () => {
    await recallPartners()
    const _updateTime = Date.now()
    const { idCode } = DC.getSubject()
    const updateTime = new Date(Math.max(0, userState.friendCache._updateTime - CLOCKS_DIFFER_MS))
    const { result } = await uiService.executeBffAction(codes.getUpdatedPartners, { vars: { updateTime }, quiet })
    if (!isStill(idCode)) return
    await QNUserCache.updateFriends({ friendList: result ?? [], _updateTime })
    if (result?.length) keepPartners()
  })

/** Menus of the server know it by this name. */
export const refreshFriends = updateFriends

type NewPartner = CallParams & { vars: { friend: Partial<UserRecord>; remark?: string } }

/** Asks somebody to become the user's partner. */
export const addFriend = ({ object, vars }: NewPartner): Promise<void> =>
  dataService.executeFunction({ functionCode: codes.addPartner }, { object, vars })

export const invite = ({ object, vars }: CallParams<{ remark?: string }>): Promise<void> =>
  dataService.executeFunction({ functionCode: codes.invitePartner }, { object, vars })

/** Asks first. True once the two are no partners any more. */
export async function delFriend({
  object,
  vars,
}: CallParams<{ friend?: Partial<UserRecord>; remark?: string }>): Promise<boolean> {
  const { confirm } = await modal({ title: '询问', content: '您确认要解除伙伴关系吗' })
  if (!confirm) return false
  await dataService.executeFunction({ functionCode: codes.endPartnership }, { object, vars })
  await updateFriends()
  return true
}

type Remarked = CallParams & { vars: { remark: string } }

export const modFriend = ({ object, vars }: Remarked): Promise<void> =>
  dataService.executeFunction({ functionCode: codes.modifyPartner }, { object, vars })

/** The user's own note on a partner. */
export const setFriendRemark = (params: Remarked): Promise<unknown> =>
  uiService.executeBffAction(codes.setPartnerRemark, params)

type Asked = CallParams & { vars: { request: Partial<codes.FriendRequestRecord> } }

export async function acceptFriendRequest({ object, vars }: Asked): Promise<void> {
  await dataService.executeFunction({ functionCode: codes.acceptRequest }, { object, vars })
  await updateFriends()
}
export const unacceptFriendRequest = ({ object, vars }: Asked): Promise<void> =>
  dataService.executeFunction({ functionCode: codes.refuseRequest }, { object, vars })
