import { dispatch } from '@/apps/actions'
import type { DEvent } from '@/model/events'
import { posterOf, shareEvent } from '@/model/shares'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'

/** The code with which others join an event. */
export async function showEventQrcode({ object, sender }: CallParams & { object: DEvent }): Promise<void> {
  const { idCode, title = '', iconImageUrl } = object
  const vars = posterOf.event($utils.DC.getSubject().name ?? '', title)
  const { result } = await $utils.uiService.executeBffAction(shareEvent, { object: { idCode }, vars })
  await dispatch('apps/common/showQRCode', { object: result, vars: { source: { iconImageUrl } }, sender })
}
