import { whenIdle } from '@/kit/idle'
import { readViewAhead, reLaunch, switchTab } from '@/kit/pages'
import { storage } from '@/kit/storage'
import { hideLoading, showLoading, toast } from '@/kit/voices'
import type { LoginRecord } from '@/model/auth'
import { publish } from '@/services/bus'
import { IMService } from '@/services/chat/im'
import { dataService } from '@/services/dataService'
import { DC } from '@/services/dc'
import { qnLogs } from '@/services/logs'
import { running } from '@/services/running'
import { isRefusal } from '@/services/failure'
import { TOKEN_KEY } from '@/services/gateway'
import { endSession, fillSubject, needGlobalSettings, renewToken, signOut, storedLogin } from '@/services/session'
import { homePage, loginPage } from '@/services/config'
import { globalData } from '@/services/startupData'
import { openAddressed } from './startupAddress'
import { openTappedEarly } from './startupPushes'
import { loadDailyPages } from './startupAhead'
import { applyShareText } from './startupShare'
import { tabs } from '@/components/shell/tabs'

/** a check that is answered sooner needs no mark */
const MARK_AFTER = 500
/** a weak signal takes a request and never answers it */
const PATIENCE = 5000
const CHECK_AGAIN = 10_000

const pause = (time: number) => new Promise<void>(resolve => setTimeout(resolve, time))

/** Starts what a signed-in user needs. When it rejects, the login has failed and the caller says so. */
export async function beginSession(record: LoginRecord) {
  try {
    running.setup(record)
    await storedLogin.keep(record)
  } catch (error) {
    await endSession()
    throw error
  }
  void needGlobalSettings()
  void publish('afterLogin', {})
}

/** The app itself, and what waited for somebody to sign in. */
export async function openHome() {
  await switchTab(homePage)
  Object.assign(globalData, { isLaunching: false, isLogging: false })
  openAddressed()
  void openTappedEarly()
  void applyShareText()
  // the other tabs then open at once, and without a network too
  whenIdle(async () => {
    await Promise.all(tabs.map(({ route }) => readViewAhead(route)))
    loadDailyPages()
  })
}

/** Every login ends here, the automatic one and those of the sign-in pages. */
export async function completeLogin(record: LoginRecord) {
  await beginSession(record)
  await openHome()
}

/** Opened without the server's word: it counts as soon as it comes, and with it the pushes come again. */
async function checkLater(check: Promise<LoginRecord>) {
  try {
    const record = await check
    if (!DC.getSubject().logined) return
    fillSubject(record)
    IMService.connect(record.imId, record.imPassword)
  } catch (error) {
    if (isRefusal(error)) {
      toast('请重新登录')
      return signOut()
    }
    await Promise.race([pause(CHECK_AGAIN), new Promise(back => addEventListener('online', back, { once: true }))])
    if (DC.getSubject().logined) await checkLater(dataService.checkLogin())
  }
}

/** The server's word counts. Only when it can't be had, or not soon, does the stored record open the app. */
async function checkedRecord(stored: LoginRecord | null) {
  const check = dataService.checkLogin()
  try {
    const record = await (stored ? Promise.race([check, pause(PATIENCE)]) : check)
    if (record) return record
  } catch (error) {
    qnLogs.log('checkLogin-error: ', error)
    if (isRefusal(error) || !stored) return null
  }
  void checkLater(check)
  return stored
}

async function openLogin() {
  await reLaunch(loginPage)
  openAddressed()
}

/** Signs in with the stored token, else leaves the user at the login page. */
export async function autoLogin() {
  const token = storage.get<string>(TOKEN_KEY)
  const stored = token ? await storedLogin.read() : null
  // whoever will have to type anyway can begin at once
  if (!stored) void openLogin()
  if (!token) return whenIdle(renewToken)

  const check = checkedRecord(stored)
  // the page that most likely follows is read while the server thinks
  if (stored) void readViewAhead(homePage)

  /** somebody at the login page, or in another tab, has a new token by now */
  const isOvertaken = () => storage.get(TOKEN_KEY) !== token
  globalData.isLogging = true
  const mark = stored && setTimeout(() => showLoading('自动登录中...'), MARK_AFTER)
  try {
    const record = await check
    if (!record || isOvertaken()) throw new Error('no login')
    DC.getSubject().token = token
    fillSubject(record)
    await completeLogin(record)
  } catch (error) {
    qnLogs.log('autoLogin', error)
    if (!isOvertaken()) await endSession()
    if (!stored) return
    await openLogin()
    toast('请重新登录')
  } finally {
    if (mark) clearTimeout(mark)
    hideLoading()
    globalData.isLogging = false
  }
}
