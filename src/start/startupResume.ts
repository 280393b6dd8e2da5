import { onAppHide, onAppShow } from '@/kit/lifecycle'
import { openPages } from '@/kit/pages'
import { restart } from '@/kit/restart'
import { askBeforeUnload, isAnythingBegun } from '@/kit/unsaved'
import { IMService } from '@/services/chat/im'
import { DC } from '@/services/dc'
import { ANYTHING, isAtRest } from '@/services/deeds'
import { qnLogs } from '@/services/logs'
import { globalData } from '@/services/startupData'
import { dispatch } from '@/apps/actions'
import { askServer } from './startupFiles'
import { expectShareText, readShareText } from './startupShare'

const MINUTE = 60_000
const LONGEST_STAY = 60

let lastShowTime = Date.now()
let restartIsDue = false

/** A dialog counts also before anything was written in it. */
const isFilledIn = () => isAnythingBegun() || openPages().some(({ route }) => route.includes('/dialogs/'))

const isFree = () => !isFilledIn() && isAtRest(ANYTHING)
const PAUSE_MS = 2000

/**
 * What somebody is filling in is worth more than a fresh start. As it closes, whoever asked for it has still to send it, or
 * to ask the next question. Without a network a browser would show its error page in the app's place, and nothing happens.
 */
async function restartOnceFree() {
  if (restartIsDue) return
  restartIsDue = true
  for (let wasFree = true; !wasFree || !isFree();) {
    wasFree = isFree()
    await new Promise(done => setTimeout(done, PAUSE_MS))
  }
  const isThere = await askServer()
  restartIsDue = false
  if (!isFree()) return restartOnceFree()
  if (isThere) restart()
}

async function quickClock() {
  // a slow line takes longer to sign in
  if (globalData.isLaunching || globalData.isLogging) return void setTimeout(quickClock, 1000)
  if (DC.getSubject().logined) await dispatch('apps/attendance/quickClock')
}

/** The app came to the front, at its start or again. */
function resume() {
  expectShareText()
  void IMService.removeBadgeNum()
  const minutes = Math.floor((Date.now() - lastShowTime) / MINUTE)
  qnLogs.log(`驻留了：${minutes} 分钟`)
  if (minutes > LONGEST_STAY) void restartOnceFree()
  lastShowTime = Date.now()
  setTimeout(readShareText, 1000)
  setTimeout(quickClock, 2000)
}

export function followLifecycle() {
  askBeforeUnload()
  onAppShow(resume)
  onAppHide(() => void (lastShowTime = Date.now()))
  resume()
}
