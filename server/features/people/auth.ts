import * as codes from '@/model/auth'
import type { LoginRecord } from '@/model/auth'
import { REPLACE_MEMBER } from '@/model/companies'
import { ErrorCodes, NEEDIMAGECODE_KEY } from '@/model/constants'
import { answer, answerAnybody, refuse, type Call } from '../../answers'
import { codeFor, LONGEST_ACCOUNT } from '../../codes'
import { makeImageCode } from '../../imageCode'
import {
  endSession,
  guestToken,
  letIn,
  newSession,
  ownDevice,
  sessionOf,
  signIn,
  signOutEverywhere,
} from '../../sessions'
import { globalSettings } from '../../settings'
import { ShortLived } from '../../shortLived'
import {
  addUser,
  hashPassword,
  hasPassword,
  isPhone,
  levelled,
  setPassword,
  toUser,
  userByAccount,
  userRow,
  type UserRow,
} from '../../users'
import { checkOwnPicture } from '../files/ownPicture'
import { phoneOfRegistration } from './companies'
import { needTeam } from './teams'

const SIGN_UP = '注册'
const RESET = '密码'
const PURPOSES = [SIGN_UP, RESET, REPLACE_MEMBER]
const MAX_NAME = 10
const MAX_NEW_NAME = 30
const MIN_PASSWORD = 6

const isEmail = (text: string) => text.length <= LONGEST_ACCOUNT && /^[\w.-]+@[A-Za-z0-9.-]+\.[A-Za-z]{2,6}$/.test(text)

const loginRecord = ({ session }: Pick<Call, 'session'>, row: UserRow): LoginRecord => ({
  ...toUser(row),
  email: row.email ?? '',
  _full_id_code: row.idCode,
  imId: row.imId,
  imPassword: session.imPassword ?? '',
})

/** Codes and logins belong to a device, also before anybody has signed in on it. */
function needDevice({ session }: Call) {
  if (!session.token) refuse('会话已失效，请重试', ErrorCodes.ERROR_NOT_LOGGED_IN)
}

/** The call's session becomes the user's. */
function enter(call: Call, row: UserRow) {
  signIn(call.server, call.session, row.idCode)
  return loginRecord(call, row)
}

function checkImage({ server, session }: Call, typed: string) {
  if (globalSettings[NEEDIMAGECODE_KEY]) server.codes.useImage(session.token, typed)
}

/** Anybody gets a session, and it is kept for a week. */
const MOST_DEVICE_ID = 200

answerAnybody(codes.getToken, ({ server, vars }) => {
  if (vars.token) endSession(server, vars.token)
  return newSession(server, String(vars.deviceId ?? '').slice(0, MOST_DEVICE_ID)).token
})

answerAnybody(codes.createImageCode, call => {
  needDevice(call)
  const { text, picture } = makeImageCode()
  call.server.codes.setImage(call.session.token, text)
  return picture as unknown as ArrayBuffer
})

answerAnybody(codes.getCaptcha, call => {
  const { imageCode, purpose } = call.vars
  needDevice(call)
  const phone =
    purpose === REPLACE_MEMBER
      ? phoneOfRegistration(call.server, call.session.userId, call.vars.phone)
      : call.vars.phone
  if (!isPhone(phone) && !isEmail(phone)) refuse('请输入正确的手机号或邮箱')
  if (!PURPOSES.includes(purpose)) refuse('不支持的验证码用途')
  checkImage(call, imageCode)
  call.server.codes.send(codeFor(call, phone, purpose))
})

answerAnybody(codes.checkLogin, call => {
  const row = call.session.userId && userRow(call.server, call.session.userId)
  if (!row) refuse('登录已失效，请重新登录', ErrorCodes.ERROR_NOT_LOGGED_IN)
  return loginRecord(call, row)
})

/** Without an account the code stays valid: the registration sends it again. */
answerAnybody(codes.checkCaptcha, call => {
  needDevice(call)
  const { phone, captcha } = call.vars
  const asked = codeFor(call, phone, SIGN_UP)
  call.server.codes.check(asked, captcha)
  const row = userByAccount(call.server, phone)
  if (!row?.registered) return null
  call.server.codes.use(asked, captcha)
  return enter(call, row)
})

/** By account and, where its owner has been signed in before, by device: strangers can't lock him out there. */
const MAX_TRIED = 10
const tried = new ShortLived<number>(10 * 60_000)

/**
 * Counts before the password is looked at, which takes time: else any number of them could be tried at once. Gives back
 * what ends the count.
 */
function countTry({ server, session }: Call, typed: string, row?: UserRow) {
  const key = `${row?.idCode ?? levelled(typed.slice(0, LONGEST_ACCOUNT))} ${ownDevice(server, typed, session)}`
  const count = tried.get(key) ?? 0
  if (count >= MAX_TRIED) refuse('尝试次数过多，请稍后再试')
  tried.set(key, count + 1)
  return () => tried.delete(key)
}

answerAnybody(codes.login, async call => {
  needDevice(call)
  const { phone, password, imageCode } = call.vars
  checkImage(call, imageCode)
  const row = userByAccount(call.server, phone)
  const isRight = countTry(call, phone, row)
  if (!(await hasPassword(row, password))) refuse('账号或密码错误')
  isRight()
  return enter(call, row!)
})

/** No provider is known here whose tokens could be verified. */
answerAnybody(codes.loginByVerify, () => refuse('暂不支持一键登录'))

function signUp(call: Call<codes.RegisterVars & codes.ClientInfo>) {
  needDevice(call)
  const { phone, captcha, name } = call.vars
  const shown = String(name ?? '').trim()
  if (!shown || shown.length > MAX_NAME) refuse(`姓名不能为空，且不超过${MAX_NAME}个字`)
  const { server } = call
  const asked = codeFor(call, phone, SIGN_UP)
  // whoever has just registered here, and never heard of it, comes in by the same code
  if (userByAccount(server, phone)?.registered && !server.codes.isUsedHere(asked)) refuse('该账号已注册，请直接登录')
  server.codes.use(asked, captcha)
  const row = addUser(server, { account: phone, name: shown })
  needTeam({ ...call, user: toUser(row) })
  return enter(call, row)
}
answerAnybody(codes.register, signUp)
answerAnybody(codes.registerWithoutPassword, signUp)

/** With a code for whoever forgot it; without one only for a signed-in user's own account. */
answerAnybody(codes.password, async call => {
  const { phone, captcha, password } = call.vars
  const isGuest = !!call.session.until
  const row = userByAccount(call.server, phone)
  if (String(password ?? '').length < MIN_PASSWORD) refuse(`密码至少${MIN_PASSWORD}位`)
  if (captcha) call.server.codes.use(codeFor(call, phone, RESET), captcha)
  else if (!row || row.idCode !== call.user.idCode || isGuest) refuse('请输入验证码')
  if (!row?.registered) refuse('该账号尚未注册')
  setPassword(call.server, row.idCode, await hashPassword(password))
  signOutEverywhere(call.server, row.idCode, call.session)
})

answer(codes.login4Token, ({ server, session, vars }) => {
  const waiting = sessionOf(server, server.codes.useScan(vars.guestName))
  if (!waiting || waiting.userId || session.until) refuse('二维码已失效，请刷新后重新扫描')
  letIn(server, session, waiting)
})

answerAnybody(codes.guestName, ({ server, session, user }) => (user.idCode ? guestToken(server, session) : ''))

answer(codes.modifyUser, async ({ server, db, user, vars }) => {
  const avatar = vars.avatar === undefined ? undefined : String(vars.avatar)
  if (avatar) await checkOwnPicture(server, avatar)
  return () => {
    if (vars.name !== undefined) {
      const name = vars.name.trim()
      if (!name) refuse('名称不能为空')
      if (name.length > MAX_NEW_NAME) refuse(`名称不能超过${MAX_NEW_NAME}个字`)
      db.run('UPDATE users SET name = ?, changedAt = ? WHERE idCode = ?', name, Date.now(), user.idCode)
    }
    if (avatar !== undefined)
      db.run('UPDATE users SET avatar = ?, changedAt = ? WHERE idCode = ?', avatar, Date.now(), user.idCode)
  }
})
