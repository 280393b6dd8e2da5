import { toast } from '@/kit/voices'
import {
  applyShareAtRegister,
  applyShareCode,
  saveShareSettings,
  shareMyself,
  shareMyselfWithSettings,
  type SharePoster,
  type ShareRecord,
  type ShareReply,
} from '@/model/shares'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'

const { DC, qnLogs, uiService } = $utils
const OPEN_AFTER_MS = 1000

/** A whole record comes from the clipboard, a code alone from the scanner. */
type Shared = { object: Partial<ShareRecord> & { s?: string } }

/** Once the message has been read. */
function openShared({ object, enterField }: ShareReply) {
  if (!object || !enterField) return
  const { idCode, classCodes } = object
  const shared = { idCode, classCodes, _isFromSubEventItemRefer: true }
  setTimeout(() => {
    uiService
      .enterField({ group: DC.GroupSovv.detailPage }, { object: shared })
      .catch(error => qnLogs.log('openShared', error))
  }, OPEN_AFTER_MS)
}

/** Joins what a share leads to. Rejects with the server's reply when the code leads nowhere. */
export async function applyShare({ object, hideError }: Shared & { hideError?: boolean }): Promise<ShareReply> {
  qnLogs.log('applyShare')
  const { result } = await uiService.executeBffAction(applyShareCode, { object, hideError })
  qnLogs.log('applyShare', result.message)
  if (result.message && (result.object || !hideError)) toast(result.message)
  if (!result.object) throw result
  openShared(result)
  return result
}

/** For somebody whose account begins with a share. */
export async function applyWithRegister({ object }: Shared): Promise<void> {
  qnLogs.log('applyWithRegister')
  const { result } = await uiService.executeBffAction(applyShareAtRegister, { object })
  if (result.message) toast(result.message)
  openShared(result)
}

export const getFriendShare = async (): Promise<ShareRecord> => (await uiService.executeBffAction(shareMyself)).result

type Defaults = CallParams<Partial<SharePoster>>

export const getFriendShareWithSettings = async (defaults: Defaults = {}): Promise<ShareRecord> =>
  (await uiService.executeBffAction(shareMyselfWithSettings, defaults)).result

export const setShareSettings = (share: Defaults): Promise<unknown> =>
  uiService.executeBffAction(saveShareSettings, share)

type Poster = Pick<CallParams, 'sender' | 'events'> & { object: ShareRecord; vars?: Record<string, unknown> }

/** Shows a share as a poster with its QR code. `source` of the variables is what it leads to. */
export async function showQRCode({ object, sender, vars, events }: Poster): Promise<null> {
  const view = { viewPath: 'user/pages/friend/DlgMyQRCode' } as const
  uiService.showDialog(sender, { size: 'middle', title: object.title }, { object, vars, events, view })
  return null
}
