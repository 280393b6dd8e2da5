/*
 * Shows the QR code through which others come in: that of an event, of a team or, when there is no
 * object with an idCode, the user's own. Rejected calls end in a message to the user, so the
 * returned promise doesn't pass them on.
 */
import { dispatch } from '@/apps/actions'
import type { PageHandle } from '@/kit/pages/types'
import { EventClass } from '@/model/eventClasses'
import type { DEvent } from '@/model/events'
import { isClass, type ObjectRecord } from '@/model/objects'
import { posterOf } from '@/model/shares'
import type { TeamRecord } from '@/model/teams'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { showTeamQrcode } from '../sharing/actions'

/** The code with which others become the user's partners. */
export async function showOwnCode(sender: PageHandle) {
  try {
    const vars = posterOf.partner($utils.DC.getSubject().name ?? '')
    const object = await dispatch('apps/common/getFriendShareWithSettings', { vars })
    // Needs the share object from the step before, so the two calls can't run side by side.
    await dispatch('apps/common/showQRCode', { object, sender })
  } catch (error) {
    showFailure(error)
  }
}

/** The code of an event or a team. Without one, others become the user's partners. */
export function showCodeOf(object: Partial<ObjectRecord> | undefined, sender: PageHandle) {
  if (!object?.idCode) return showOwnCode(sender)
  // Whatever isn't an event by its classes is treated as a team.
  const shown = isClass(object, EventClass.Event)
    ? dispatch('apps/durationevent/showEventQrcode', { object: object as DEvent, sender })
    : showTeamQrcode({ object: object as TeamRecord, sender })
  return shown.catch(showFailure)
}
