import type { TeamRecord } from '@/model/teams'
import { $utils } from '@/services'

/** The user's people, as screens bind to them. The lists are the user cache's own, so nothing has to be kept in step. */
export const userState = {
  get teamList(): TeamRecord[] {
    return $utils.QNUserCache.teams
  },
}
