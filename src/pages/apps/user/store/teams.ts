/*
 * Fetches the user's teams and waits until the user cache has taken them, because userState reads
 * its list from there.
 */
import { getMyTeams, type TeamRecord } from '@/model/teams'
import { $utils } from '@/services'
import { userState } from '../state'

const { QNUserCache, uiService } = $utils

export async function initTeams(): Promise<TeamRecord[]> {
  const { result } = await uiService.executeBffAction(getMyTeams)
  await QNUserCache.initTeams(result)
  return userState.teamList
}
