/*
 * Passes the caller's params unchanged to the backend actions that follow and unfollow a team;
 * failures reach the caller.
 */
import { followTeam, unfollowTeam } from '@/model/knowledge'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'

const { executeBffAction } = $utils.uiService

export const knowledgeFollow = (params: CallParams<void>): Promise<unknown> => executeBffAction(followTeam, params)
export const knowledgeUnFollow = (params: CallParams<void>): Promise<unknown> => executeBffAction(unfollowTeam, params)
