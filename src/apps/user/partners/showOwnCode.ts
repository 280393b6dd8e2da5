import { dispatch } from '@/apps/actions'
import type { PageHandle } from '@/kit/pages/types'
import { posterOf } from '@/model/shares'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'

/** The code with which others become the user's partners. */
export async function showOwnCode(sender: PageHandle) {
  try {
    const vars = posterOf.partner($utils.DC.getSubject().name ?? '')
    const object = await dispatch('apps/common/getFriendShareWithSettings', { vars })
    await dispatch('apps/common/showQRCode', { object, sender })
  } catch (error) {
    showFailure(error)
  }
}
