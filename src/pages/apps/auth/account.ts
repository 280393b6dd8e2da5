import { toast } from '@/kit/voices'

const phone = /^1[3-9]\d{9}$/
const email = /^[a-z\d._-]+@[a-z\d.-]+\.[a-z]{2,6}$/i

/** 0 nothing typed, 1 a phone number, 2 an e-mail address, -1 neither. */
export function checkAccount(account: string): number {
  if (!account) return 0
  if (phone.test(account)) return 1
  return email.test(account) ? 2 : -1
}

/** True for an account that a code can be sent to; else the user hears why not. */
export function acceptAccount(account: string): boolean {
  const isAccount = checkAccount(account) > 0
  if (!isAccount) toast('请输入正确的手机号或邮箱')
  return isAccount
}
