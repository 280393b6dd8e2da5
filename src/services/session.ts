import { loginPage } from '@/services/config'
import { reLaunch } from '@/kit/pages'
import { secrets } from '@/kit/secrets'
import { storage } from '@/kit/storage'
import { dismissQuestion } from '@/kit/voices'
import type { LoginRecord } from '@/model/auth'
import { forgetBegun, mayBegin } from './begunKeys'
import { IMService } from './chat/im'
import { dataService } from './dataService'
import { DC } from './dc'
import { qnLogs } from './logs'
import { running } from './running'
import { globalSettings } from './settings'

const KEY = 'loginInfo'

/** The last login, with which the app opens while the server can't be reached. */
export const storedLogin = {
  /** null also when the phone's storage can't be read: then the user signs in again */
  read: () =>
    secrets.get<LoginRecord>(KEY).catch(error => {
      qnLogs.log('loginInfo', error)
      return null
    }),
  /** Who can't be kept, for want of space or a broken keychain, is signed in all the same; the next start asks again. */
  async keep({ imPassword, ...record }: LoginRecord) {
    const kept = secrets.keepsPasswords ? { ...record, imPassword } : record
    await secrets.set(KEY, { ...kept, CurrOper: DC.CurrOper }).catch(error => qnLogs.log('loginInfo', error))
  },
  /** What a start without a network and the browser's other tabs show of the user. */
  async change(fields: Partial<LoginRecord>) {
    const record = await storedLogin.read()
    if (record) await storedLogin.keep({ ...record, ...fields })
  },
  drop: () => secrets.remove(KEY).catch(error => qnLogs.log('loginInfo', error)),
  /** Another tab of this browser signed in or out. */
  onOtherTab: (changed: (record: LoginRecord | null) => void) => storage.onOtherTab(KEY, changed),
}

/** Marks the record's user as signed in. A fresh registration answers neither full id nor classes. */
export function fillSubject(record: LoginRecord, isNew = false) {
  const { name, idCode, avatar, phone, email, _full_id_code, classCodes } = record
  const subject = DC.getSubject()
  Object.assign(subject, {
    name,
    idCode,
    avatar,
    phone,
    mobilePhone: phone,
    email,
    logined: true,
    loginTime: new Date(),
  })
  if (!isNew) Object.assign(subject, { _full_id_code, classCodes })
  mayBegin()
}

let settings: Promise<unknown> | undefined
/** Once a start, as soon as there is a token: the sign-in pages need them too. */
export const needGlobalSettings = () =>
  (settings ??= globalSettings.load().catch(error => {
    settings = undefined
    qnLogs.log('加载配置出错', error)
  }))

/** For whoever will sign in next. Nobody waits for it. */
export const renewToken = () =>
  dataService
    .getToken()
    .then(needGlobalSettings)
    .catch(error => qnLogs.log('getToken', error))

/** What the sign-in pages need before they ask the server for anything. */
export async function readyForSignIn() {
  if (!DC.getSubject().token) await dataService.getToken()
  await needGlobalSettings()
}

/**
 * Ends all that runs for the user, whether the server answers or not. His settings, latest things and talks with
 * assistants wait on the device under a key of his own. The token leaves the storage at once; the server hears of it with
 * the request for a fresh one.
 */
export async function endSession() {
  IMService.disconnect()
  running.teardown()
  void renewToken()
  await storedLogin.drop()
}

/** What the user hasn't finished writing is gone with his own logout, and nothing that closes by it keeps any more. */
export async function logout() {
  forgetBegun()
  await signOut()
}

/** Everything a logout does, whoever asked for it: the user, another device or a deleted account. */
export async function signOut() {
  qnLogs.log('logout')
  // a menu of the user's would stay open over the login page
  dismissQuestion()
  await endSession()
  await reLaunch(loginPage)
}
