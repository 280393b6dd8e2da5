import { func } from './codes'
import type { UserRecord } from './objects'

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

/** A fresh anonymous token; the session of the old `token`, if any, ends. */
export const getToken = func<{ deviceId: string; token: string }, string>('auth.root.token')
/** Sends a code by SMS or e-mail. */
export const getCaptcha = func<{ phone: string; imageCode: string; purpose: string }>('auth.root.captcha')
export const checkLogin = func<ClientInfo, LoginRecord>('auth.root.checkLogin')
