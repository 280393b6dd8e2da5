import { clipboard } from '@/kit/clipboard'
import { push } from '@/kit/push'
import { storage } from '@/kit/storage'
import { COPIED_SHARE } from '@/model/shares'
import { DC } from '@/services/dc'
import { qnLogs } from '@/services/logs'
import { isRefusal } from '@/services/failure'
import { globalData } from '@/services/startupData'
import { dispatchPath, hasAction } from '@/apps/actions'

const KEY = 'openInstall.wakeupBindData'
const MARK = 'kelbo.share.Share'
const APPLY = 'apps/common/applyShare'
const CLEAR_MS = 1000

/** Links hold it as it is or encoded, whole records too. */
const codeOf = (text: string) => /kelbo\.share\.Share(?:@|%40)([\w-]+)/.exec(text)?.[1]

/** Whoever was sent a link may have copied it before he opened it. */
let justApplied: (string | undefined)[] = []
export const expectShareText = () => void (justApplied = [])

/** What waits for a login, or for an answer: a newer one takes nothing from an older one. */
const kept = () => [storage.get<string[] | string>(KEY) ?? []].flat()
function keep(texts: string[]) {
  if (texts.length) storage.set(KEY, texts)
  else storage.remove(KEY)
}

const isKept = (text: string) => kept().some(other => codeOf(other) === codeOf(text))

/** Somebody who was sent a share text copies it and opens the app. */
export async function readShareText() {
  const text = await clipboard.read()
  const code = codeOf(text)
  // other texts are nobody's business, the log's neither
  if (code && text !== storage.get(COPIED_SHARE) && !justApplied.includes(code)) {
    if (!isKept(text)) keep([...kept(), text])
    // before the user copies something else
    setTimeout(() => void clipboard.clear().catch(() => undefined), CLEAR_MS)
  }
  await applyShareText()
}

/** Somebody has opened an invitation's link, or the phone's own camera has read a poster. Opened anew, the app does it no more. */
export function noteShareLink() {
  const address = new URL(location.href)
  if (!address.searchParams.get('s')?.startsWith(MARK)) return
  if (!isKept(address.href)) keep([...kept(), address.href])
  address.searchParams.delete('s')
  history.replaceState(history.state, '', address)
}

/** Apps hand on the whole record, people the link that a QR code holds too, often with some words round it. */
function readShare(text: string): unknown {
  const code = /[?&]s=([^\s&#]+)/.exec(text)?.[1]
  return code ? { s: decodeURIComponent(code) } : JSON.parse(text)
}

/** The server's no comes as a plain record or a refusal. All else, such as a lost connection, says nothing of the invitation. */
async function isAnswered(text: string): Promise<boolean> {
  let object: unknown
  try {
    object = readShare(text)
  } catch (error) {
    qnLogs.log('applyWakeupBindData fail:', error)
    return true
  }
  try {
    await dispatchPath(APPLY, { object })
    return true
  } catch (error) {
    qnLogs.log('applyShare', error)
    return isRefusal(error) || !(error instanceof Error)
  }
}

let isApplying = false
/** An invitation stays on the phone until the server has said yes or no to it. */
export async function applyShareText() {
  if (isApplying || !kept().length || !DC.getSubject().logined || !(await hasAction(APPLY))) return
  isApplying = true
  try {
    for (const text of kept()) {
      justApplied.push(codeOf(text))
      if (await isAnswered(text)) keep(kept().filter(other => other !== text))
    }
  } finally {
    isApplying = false
  }
}
push.onConnect(() => globalData.isLaunching || globalData.isLogging || applyShareText())
