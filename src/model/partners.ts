import { bff, func, query } from './codes'
import type { UserRecord } from './objects'
import type { FriendRecord } from './teams'

export const PartnerClass = {
  Partner: 'morvane.platform.user.Friend',
  Request: 'morvane.platform.user.FriendRequest',
} as const

/** a user that is no person, such as the sender of notices */
export const SYSTEM_USER = 'morvane.platform.user.UserSystem'

/** One person asks another. The two lists count the answers differently: see `SentState` and `ReceivedState`. */
export interface FriendRequestRecord {
  idCode: string
  classCodes?: string[]
  sender: UserRecord
  receiver: UserRecord
  remark?: string
  /** what the sender's phone book calls the receiver; nobody else reads it */
  remarkName?: string
  state: number
}
export const SentState = { open: 0, accepted: 1, refused: -1, expired: -2 } as const
export const ReceivedState = { waiting: 0, accepted: 1, refused: 2 } as const

/** What waits for the user's answer. */
interface WaitingCounts {
  verifyCount: number
  teamInvitationCount: number
}

export const getPartners = query<{ idCode: string }, FriendRecord>('morvane.config.User.mobile.friends')
/** No row when the two aren't partners. */
export const getPartner = query<{ subjectId: string; idCode: string }, FriendRecord>(
  'morvane.config.User.mobile.friend',
)
/** What changed after a time, former partners included. */
export const getUpdatedPartners = bff<{ updateTime: string | Date }, FriendRecord[]>(
  'morvane.config.bff.getUpdatedFriends',
)
/** The user's own note on a partner, by the relation or by the person. */
export const setPartnerRemark = bff<{ remark: string }>('morvane.config.bff.setFriendRemark')
export const modifyPartner = func<{ remark: string }>('user.root.modFriend')
export const endPartnership = func<{ friend?: Partial<UserRecord>; remark?: string }>('user.root.delFriend')

/** Asks somebody, known by id or by number alone, to become the user's partner. */
export const addPartner = func<{ friend: Partial<UserRecord>; remark?: string }>('user.root.addFriendDirectly')
export const invitePartner = func<{ remark?: string }>('user.root.invite')
/** The same for numbers that may not be registered yet. */
export const invitePhones = bff<{ phoneList: string[]; personList?: { phone: string; name: string }[] }>(
  'kelbo.base.settings.bff.user.friendRequest.invite',
)

export const getSentRequests = bff<void, FriendRequestRecord[]>('kelbo.base.settings.bff.user.friendRequest.list')
export const getReceivedRequests = query<{ idCode: string }, FriendRequestRecord>('morvane.config.User.friends-verify')
export const getWaitingCounts = bff<void, WaitingCounts>('kelbo.base.settings.bff.user.friend.getRequestAndVerifyCount')
export const acceptRequest = func<{ request: Partial<FriendRequestRecord> }>('user.root.acceptFriendRequest')
export const refuseRequest = func<{ request: Partial<FriendRequestRecord> }>('user.root.unacceptFriendRequest')

export const getUserInfo = query<{ idCode?: string; idCodes?: string[] }, UserRecord>(
  'morvane.config.User.mobile.userInfo',
)
/** Of a person who has an account. */
export const USER_REGISTERED = 'morvane.platform.user.UserRegistered'
/** The user's own note on himself. */
export const modifyUserRemark = bff<{ remark: string }>('kelbo.base.settings.bff.user.modify_remark')

/** The numbers that the user has asked already. */
export const getRequestedPhones = bff<void, { requestList: { phone: string }[] }>(
  'kelbo.base.settings.bff.user.friend.getFriendAndRequest',
)
/** Who has registered with one of the numbers, of which there may be 200. */
export const findByPhones = query<{ phones: string[] }, UserRecord>('morvane.config.User.mobile.user-filterby-phones')
/** Nothing when nobody has registered with the number. */
export const findByPhone = bff<{ phone: string }, UserRecord | undefined>(
  'kelbo.base.settings.bff.user.friend.getByPhone',
)
