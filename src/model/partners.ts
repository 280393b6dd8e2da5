import { func } from './codes'
import type { UserRecord } from './objects'

/** Asks somebody, known by id or by number alone, to become the user's partner. */
export const addPartner = func<{ friend: Partial<UserRecord>; remark?: string }>('user.root.addFriendDirectly')
