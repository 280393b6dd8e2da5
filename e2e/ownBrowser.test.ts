import type { BrowserContext } from 'playwright-core'
import { expect, test } from 'vitest'
import { findChromium } from '../scripts/browser.mjs'
import { dayOf } from '../server/days'
import {
  app,
  browserArgs,
  expectPage,
  front,
  hear,
  openPhone,
  serverRoot,
  signIn,
  signInByCode,
  tap,
  type Phone,
} from './harness'

app.browser = findChromium()
browserArgs.push('--host-resolver-rules=MAP team.example 127.0.0.1')
const room = '秋季新品发布会'

test('in a wifi without a certificate texts are copied all the same, and who wants the camera is told why there is none', async () => {
  const { port } = new URL(serverRoot())
  const phone = await openPhone({}, { url: `http://team.example:${port}/` })
  await signInByCode(phone, '13800000001')
  await phone.getByLabel('扫一扫').tap()
  await hear(phone, '请用 https 地址打开')

  await tap(phone, '消息')
  await tap(phone, room)
  const field = front(phone).getByLabel('消息', { exact: true })
  await field.fill('层高是 4 米 2')
  await tap(phone, '发送')
  await front(phone).locator('.message-text', { hasText: '层高是 4 米 2' }).click({ button: 'right' })
  await tap(phone, '复制')
  await hear(phone, '已复制')
  await field.press('Control+V')
  await expect.poll(() => field.inputValue()).toBe('层高是 4 米 2')
})

interface Notice {
  title: string
  body: string
  data: { notice: string }
}
/**
 * Chrome on Android refuses any other notices. This browser has nowhere to show them, and forgets them now and then: so
 * the page keeps what it has shown.
 */
const allowsNoticesOfWorkersOnly = (context: BrowserContext) =>
  context.addInitScript(() => {
    const { requestPermission } = Notification
    const refuse = () => {
      throw new TypeError('Illegal constructor')
    }
    const shown: object[] = []
    Object.assign(globalThis, {
      Notification: Object.assign(refuse, { permission: 'granted', requestPermission }),
      shown,
    })
    const { prototype } = ServiceWorkerRegistration
    const { showNotification } = prototype
    prototype.showNotification = async function (title, options) {
      await showNotification.call(this, title, options)
      shown.push({ title, ...options })
    }
  })

const hide = (phone: Phone) =>
  phone.evaluate(() => Object.defineProperty(document, 'hidden', { value: true, configurable: true }))

test('reminders and messages are shown by a worker where a page may not, and a tap opens the chat', async () => {
  const phone = await openPhone({ permissions: ['notifications'] }, { prepare: allowsNoticesOfWorkersOnly })
  const shown = () => phone.evaluate<Notice[]>('shown')
  await phone.clock.install()
  await signIn(phone, '13800000001')
  await tap(phone, '日程')
  await phone.clock.setSystemTime(`${dayOf(Date.now())}T14:40:00+08:00`)
  await phone.locator('.schedule', { hasText: '与印厂核对邀请函交期' }).getByRole('button').last().tap()
  await tap(phone, '提前15分钟')
  await hear(phone, '设置提醒成功')
  await phone.clock.fastForward('06:00')
  await expect.poll(shown).toMatchObject([{ title: '与印厂核对邀请函交期和烫金工艺' }])

  await hide(phone)
  const colleague = await openPhone()
  await signIn(colleague, '13800000002')
  await tap(colleague, '消息')
  await tap(colleague, room)
  await front(colleague).getByLabel('消息', { exact: true }).fill('灯架到了')
  await tap(colleague, '发送')
  await expect.poll(shown).toMatchObject([{}, { body: '灯架到了' }])

  const { data } = (await shown())[1]!
  await phone
    .context()
    .serviceWorkers()[0]!
    .evaluate(data => {
      const tapped = new Event('notificationclick')
      const waitUntil = () => undefined
      dispatchEvent(Object.assign(tapped, { notification: { data, close: waitUntil }, waitUntil }))
    }, data)
  await expectPage(phone, 'FrmMessageRoom')
})

test('of several tabs one tells of a message, and none while the user sees it in another', async () => {
  const phone = await openPhone({ permissions: ['notifications'] }, { prepare: allowsNoticesOfWorkersOnly })
  await signIn(phone, '13800000001')
  await tap(phone, '消息')
  await tap(phone, room)
  const other = await phone.context().newPage()
  await other.goto(phone.url())
  await expectPage(other, 'FrmHome')
  await hide(other)
  const colleague = await openPhone()
  await signIn(colleague, '13800000002')
  await tap(colleague, '消息')
  await tap(colleague, room)
  async function say(text: string) {
    await front(colleague).getByLabel('消息', { exact: true }).fill(text)
    await tap(colleague, '发送')
    await front(phone).locator('.message-text', { hasText: text }).waitFor()
  }
  await say('地毯铺好了')
  await hide(phone)
  await say('大屏也到了')
  const shown = async () =>
    (await Promise.all([phone, other].map(tab => tab.evaluate<Notice[]>('shown')))).flat().map(({ body }) => body)
  await expect.poll(shown).toEqual(['大屏也到了'])
})
