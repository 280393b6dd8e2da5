import { storage } from '@/kit/storage'
import { toast } from '@/kit/voices'
import { mobileNumber } from '@/model/phones'

const phone = /^1[3-9]\d{9}$/
const email = /^[a-z\d._-]+@[a-z\d.-]+\.[a-z]{2,6}$/i

/** 0 nothing typed, 1 a phone number, 2 an e-mail address, -1 neither. */
export function checkAccount(account: string): number {
  if (!account) return 0
  if (phone.test(account)) return 1
  return email.test(account) ? 2 : -1
}

/** Numbers are pasted as people write them: +86 138-0000-0001. */
export const accountIn = (typed: string) => mobileNumber(typed) ?? typed.replace(/[\s\p{Cf}]/gu, '')

/** True for an account that a code can be sent to; else the user hears why not. */
export function acceptAccount(account: string): boolean {
  const isAccount = checkAccount(account) > 0
  if (!isAccount) toast('请输入正确的手机号或邮箱')
  return isAccount
}

export function acceptAgreement(agreed: boolean): boolean {
  if (!agreed) toast('请先阅读并同意《服务协议》和《隐私政策》')
  return agreed
}

const KEY = 'userInfo.phone'

/** The account that was last used on this device; nothing else of a login is kept for the next one. */
export const lastAccount = () => storage.get<string>(KEY) ?? ''

export const keepAccount = (account: string) => storage.set(KEY, account)
