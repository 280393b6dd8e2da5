import { bff, func } from './codes'
import type { UserRecord } from './objects'

/** The server's code for a sent code that is too old or was tried too often: only a new one helps. */
export const CODE_IS_OVER = 'captcha.over'

/** What a login answers: the user, and the account's credentials on the push channel. */
export interface LoginRecord extends UserRecord {
  _full_id_code?: string
  imId?: string
  imPassword?: string
}

/** What every sign-in call tells about the device it comes from. */
export interface ClientInfo {
  clientId?: string
  clientType?: number
  deviceInfo?: { manufacturer: string; deviceType: number }
}

interface DeviceIds {
  mac: string
  deviceId: string
}

/** An account is a phone number or an e-mail address, also where the field is called `phone`. */
export interface CaptchaVars extends DeviceIds {
  phone: string
  captcha: string
}
export interface PasswordLoginVars extends CaptchaVars {
  password: string
  imageCode: string
}
/** What the phone's one-key login service handed back. */
export interface VerifyVars {
  provider: string
  accessToken: string
  openid: string
}
export interface RegisterVars extends CaptchaVars {
  referrer: null
  name: string
  agentCode: string
}
export interface NewPasswordVars {
  phone: string
  /** empty for a signed-in user, who may change the own password without a code */
  captcha?: string
  password: string
}

/** A fresh anonymous token; the session of the old `token`, if any, ends. */
export const getToken = func<{ deviceId: string; token: string }, string>('auth.root.token')
/** Sends a code by SMS or e-mail. */
export const getCaptcha = func<{ phone: string; imageCode: string; purpose: string }>('auth.root.captcha')
/** A JPEG picture; its text belongs to the asking token, and the former one ends. */
export const createImageCode = func<{ header: { responseType: 'arraybuffer' } }, ArrayBuffer>(
  'auth.root.createImageCode',
)

export const checkLogin = func<ClientInfo, LoginRecord>('auth.root.checkLogin')
/** Empty when the code is right and the account doesn't exist yet. */
export const checkCaptcha = func<CaptchaVars & ClientInfo, LoginRecord | null>('auth.root.checkCaptcha')
export const login = func<PasswordLoginVars & ClientInfo, LoginRecord>('auth.root.login')
export const loginByVerify = func<VerifyVars & ClientInfo, LoginRecord>('auth.root.loginByVerify')
/** Signs in the web page that waits under the scanned token. */
export const login4Token = func<{ guestName: string } & ClientInfo>('auth.root.login4Token')
export const register = func<RegisterVars & ClientInfo, LoginRecord>('auth.root.register')
export const registerWithoutPassword = func<RegisterVars & ClientInfo, LoginRecord>('auth.root.registerWithoutPassword')
export const password = func<NewPasswordVars>('auth.root.password')
/** Closes the user's own account for good. */
export const unregister = func<void>('auth.root.unregister')

export const modifyUser = bff<{ name?: string; avatar?: string }>('kelbo.base.settings.bff.user.root.modify')
/** A short-lived token with which a web page acts for the user; empty when nobody is signed in. */
export const guestName = func<void, string>('auth.root.guestName')
/** Makes what a new account needs to begin. It may run again. */
export const initAccount = bff<void>('kelbo.base.settings.bff.auth.init')
