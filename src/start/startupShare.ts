import { clipboard } from '@/kit/clipboard'
import { storage } from '@/kit/storage'
import { COPIED_SHARE } from '@/model/shares'
import { DC } from '@/services/dc'
import { qnLogs } from '@/services/logs'
import { dispatchPath, hasAction } from '@/apps/actions'

const KEY = 'openInstall.wakeupBindData'
const MARK = 'kelbo.share.Share'
const APPLY = 'apps/common/applyShare'
const CLEAR_MS = 1000

/** The clipboard still holds a text that was just applied. */
let justApplied = false

/** The link by which the app was opened; whatever the clipboard holds is something else. */
let opened = ''

export const expectShareText = () => void (justApplied = false)

/** Somebody who was sent a share text copies it and opens the app. It waits in the storage for a login. */
export async function readShareText() {
  if (justApplied || storage.get(KEY)) return
  const text = await clipboard.read()
  // other texts are nobody's business, the log's neither
  if (!text.includes(MARK) || text === storage.get(COPIED_SHARE)) return
  storage.set(KEY, text)
  await applyShareText()
}

/** Somebody has opened an invitation's link, or the phone's own camera has read a poster. Opened anew, the app does it no more. */
export function noteShareLink() {
  const address = new URL(location.href)
  if (!address.searchParams.get('s')?.startsWith(MARK)) return
  opened = address.href
  storage.set(KEY, opened)
  address.searchParams.delete('s')
  history.replaceState(history.state, '', address)
}

/** Apps hand on the whole record, people the link that a QR code holds too, often with some words round it. */
function readShare(text: string): unknown {
  const code = /[?&]s=([^\s&#]+)/.exec(text)?.[1]
  return code ? { s: decodeURIComponent(code) } : JSON.parse(text)
}

export async function applyShareText() {
  const text = storage.get<string>(KEY)
  if (!text || !DC.getSubject().logined || !(await hasAction(APPLY))) return
  justApplied = true
  storage.remove(KEY)
  try {
    const object = readShare(text)
    dispatchPath(APPLY, { object }).catch(error => qnLogs.log('applyShare', error))
    if (text !== opened) setTimeout(() => void clipboard.clear().catch(() => undefined), CLEAR_MS)
  } catch (error) {
    qnLogs.log('applyWakeupBindData fail:', error)
  }
}
