import * as codes from '@/model/teams'
import { $utils } from '@/services'
import type { CallParams, ParamsOf } from '@/services/params'
import { teamsChanged } from './actions'

const { executeBffAction } = $utils.uiService
type Answer = Promise<{ result?: unknown }>

export const getInvitations = (params: CallParams): Promise<{ result?: codes.InvitationRecord[] }> =>
  executeBffAction(codes.getTeamInvitations, params)

/** The user belongs to the team from now on. */
export async function acceptInvitation(params: CallParams): Answer {
  const reply = await executeBffAction(codes.acceptInvitation, params)
  await teamsChanged()
  return reply
}
export const denyInvitation = (params: CallParams): Answer => executeBffAction(codes.denyInvitation, params)

/** Takes one back. Menus of the server know it by this name. */
export const cancleInvitation = (params: CallParams): Answer => executeBffAction(codes.cancelInvitation, params)
/** Takes several back, of one team. */
export const cancelInvitations = (params: ParamsOf<typeof codes.cancelInvitations>): Answer =>
  executeBffAction(codes.cancelInvitations, params)
