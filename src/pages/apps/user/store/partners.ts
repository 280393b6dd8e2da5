/*
 * Sends the request as a server function, with object and vars passed on as they come; the user's
 * cached people aren't touched here.
 */
import type { UserRecord } from '@/model/objects'
import { addPartner } from '@/model/partners'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'

type NewPartner = CallParams & { vars: { friend: Partial<UserRecord>; remark?: string } }

/** Asks somebody to become the user's partner. */
export const addFriend = ({ object, vars }: NewPartner): Promise<void> =>
  $utils.dataService.executeFunction({ functionCode: addPartner }, { object, vars })
