import { onAppHide, onAppShow } from '@/kit/lifecycle'
import { openPages } from '@/kit/pages'
import { push } from '@/kit/push'
import { restart } from '@/kit/restart'
import { askBeforeUnload, isAnythingBegun } from '@/kit/unsaved'
import { isAnythingOnItsWay } from '@/services/attempts'
import { IMService } from '@/services/chat/im'
import { DC } from '@/services/dc'
import { qnLogs } from '@/services/logs'
import { globalData } from '@/services/startupData'
import { dispatch } from '@/apps/actions'
import { askServer } from './startupFiles'
import { expectShareText, readShareText } from './startupShare'

const MINUTE = 60_000
const LONGEST_STAY = 60

let lastShowTime = Date.now()
/** Nobody has touched the app since he came back, or come by a notice, which some phones tell before they show the app. */
let isAsLeft = true

/** A dialog counts also before anything was written in it. */
const isFilledIn = () => isAnythingBegun() || openPages().some(({ route }) => route.includes('/dialogs/'))

const isFree = () => isAsLeft && !isFilledIn() && !isAnythingOnItsWay()
/** other phones tell it a moment later */
const SETTLES_MS = 500

/**
 * Now or not at all: later it would throw people out of what they have opened. Without a network a browser would show its
 * error page in the app's place.
 */
async function restartIfFree() {
  if (!isFree()) return
  const [server] = await Promise.all([askServer(), new Promise(done => setTimeout(done, SETTLES_MS))])
  if (server && isFree()) restart()
}

async function quickClock() {
  // a slow line takes longer to sign in
  if (globalData.isLaunching || globalData.isLogging) return void setTimeout(quickClock, 1000)
  if (DC.getSubject().logined) await dispatch('apps/attendance/quickClock')
}

/** The app came to the front, at its start or again. */
async function resume() {
  expectShareText()
  void IMService.removeBadgeNum()
  const minutes = Math.floor((Date.now() - lastShowTime) / MINUTE)
  qnLogs.log(`驻留了：${minutes} 分钟`)
  lastShowTime = Date.now()
  if (minutes > LONGEST_STAY) await restartIfFree()
  setTimeout(readShareText, 1000)
  setTimeout(quickClock, 2000)
}

export function followLifecycle() {
  askBeforeUnload()
  onAppShow(resume)
  onAppHide(() => {
    lastShowTime = Date.now()
    isAsLeft = true
  })
  addEventListener('pointerdown', () => void (isAsLeft = false), { capture: true })
  push.onPush((_payload, tapped) => void (isAsLeft &&= !tapped))
  resume()
}
