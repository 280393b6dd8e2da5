import type { BrowserContext } from 'playwright-core'
import { front, openPhone, see, signIn, tap, type Phone } from './harness'

/** The phone of somebody who looks at his rooms. */
export async function openInbox(account: string, minutesFast = 0) {
  const prepare = (context: BrowserContext) =>
    context.addInitScript(minutes => {
      const { now } = Date
      Date.now = () => now() + minutes * 60_000
    }, minutesFast)
  const phone = await openPhone({}, minutesFast ? { prepare } : {})
  await signIn(phone, account)
  await tap(phone, '消息')
  await see(phone, '通知')
  return phone
}
export const messages = (phone: Phone) => front(phone).locator('.message-text').allInnerTexts()
export async function say(phone: Phone, text: string) {
  await front(phone).getByLabel('消息', { exact: true }).fill(text)
  await tap(phone, '发送')
}
export const openMenuOf = async (phone: Phone, text: string) =>
  front(phone).locator('.room').getByText(text).last().click({ button: 'right' })
