import { forgetSpace } from '@/event/defaultSpace'
import type { VarsOf } from '@/model/codes'
import {
  getMyTeams,
  registerTeam as registerTeamCode,
  setTeamName as setNameCode,
  type TeamRecord,
} from '@/model/teams'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'
import { userState } from '../state'

const { QNUserCache, uiService } = $utils

export async function initTeams(): Promise<TeamRecord[]> {
  const { result } = await uiService.executeBffAction(getMyTeams)
  await QNUserCache.initTeams(result)
  return userState.teamList
}

/** The user has come into a workspace or out of one. Where new things go is asked again. */
export async function teamsChanged(): Promise<void> {
  forgetSpace()
  await initTeams()
}

/** Menus of the server know it by this name. */
export const refreshTeams = initTeams

type NewTeam = CallParams & { vars: { name: string; idCode?: string } }

/** Creates a workspace and finds it in the user's fresh list. The caller's variables learn its id. */
export async function registerTeam(params: NewTeam): Promise<{ result?: TeamRecord }> {
  const { vars } = params
  const { result } = await uiService.executeBffAction(registerTeamCode, params)
  if (result?.idCode) vars.idCode = result.idCode
  const teams = await initTeams()
  return { result: teams.find(({ idCode, name }) => (vars.idCode ? idCode === vars.idCode : name === vars.name)) }
}

export async function setTeamName(
  params: CallParams & { object: TeamRecord; vars: VarsOf<typeof setNameCode> },
): Promise<TeamRecord | undefined> {
  const { object, vars } = params
  await uiService.executeBffAction(setNameCode, params)
  return QNUserCache.updateTeam({ idCode: object.idCode, name: vars.name })
}
