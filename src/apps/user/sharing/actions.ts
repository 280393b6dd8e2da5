import { dispatch } from '@/apps/actions'
import { posterOf, shareTeam } from '@/model/shares'
import type { TeamRecord } from '@/model/teams'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'

/** The code with which others follow a team. */
export async function showTeamQrcode({ object, sender }: CallParams & { object: TeamRecord }): Promise<void> {
  const { idCode, name, logo } = object
  const vars = posterOf.team($utils.DC.getSubject().name ?? '', name)
  const { result } = await $utils.uiService.executeBffAction(shareTeam, { object: { idCode }, vars })
  await dispatch('apps/common/showQRCode', { object: result, vars: { source: { logo } }, sender })
}
