import jsQR from 'jsqr'
import { expect, test } from 'vitest'
import {
  askForCode,
  cutNetwork,
  expectPage,
  expectToStay,
  front,
  hear,
  holdFinger,
  openPhone,
  restoreNetwork,
  see,
  sentCode,
  signIn,
  signInByCode,
  tap,
  tokenOf,
  type,
  type Phone,
} from './harness'

const OLD = 'vantrel123'
const NEW = 'shan-lan-2026'

async function openSettings(phone: Phone) {
  await tap(phone, '我的')
  await tap(phone, '设置')
  await expectPage(phone, 'DlgSystemSettings')
}

async function resetPassword(phone: Phone, account: string, password: string) {
  await type(phone, '请输入新密码', password)
  await tap(phone, '获取验证码')
  await see(phone, '重新获取5')
  await type(phone, '验证码', await sentCode(account))
  await tap(phone, '重置密码')
}

test('an unknown number registers, and finds a workspace of its own', async () => {
  const account = '13911112222'
  const phone = await openPhone()
  await askForCode(phone, account)
  await type(phone, '请输入验证码', await sentCode(account))
  await tap(phone, '提交验证码')
  await expectPage(phone, 'FrmRegister')
  await type(phone, '您的名称', '江小鱼')
  await tap(phone, '完成')
  await hear(phone, '请先阅读并同意《服务协议》和《隐私政策》')
  await tap(phone, '我已阅读并同意')
  await tap(phone, '完成')
  await expectPage(phone, 'FrmHome')
  await tap(phone, '我的')
  await see(phone, '江小鱼的团队')
  await phone.reload()
  await expectToStay(phone, 'FrmHome')
})

test('who hears no answer on the way in taps once more, and is in with a workspace', async () => {
  const account = '13911113333'
  const phone = await openPhone()
  const lost = new Set<string>()
  await phone.route(/\/h5\/service\//, async route => {
    const { url, body } = { url: route.request().url(), body: route.request().postData() ?? '' }
    const code = /auth\.(?:root\.(?:checkCaptcha|register\w*|password)|init)/.exec(url + body)?.[0]
    if (!code || lost.has(code)) return route.fallback()
    lost.add(code)
    await route.fetch()
    await route.abort('connectionreset')
  })
  await askForCode(phone, account)
  await type(phone, '请输入验证码', await sentCode(account))
  await tap(phone, '提交验证码')
  await hear(phone, '请稍后再试')
  await tap(phone, '提交验证码')
  await expectPage(phone, 'FrmRegister')
  await type(phone, '您的名称', '江小七')
  await tap(phone, '我已阅读并同意')
  await tap(phone, '完成')
  await hear(phone, '请稍后再试')
  await tap(phone, '完成')
  await expectPage(phone, 'FrmHome')
  await tap(phone, '我的')
  await see(phone, '江小七的团队')

  await tap(phone, '设置')
  await tap(phone, '设置密码')
  await type(phone, '请输入手机号', account)
  await resetPassword(phone, account, NEW)
  await hear(phone, '请稍后再试')
  await tap(phone, '重置密码')
  await hear(phone, '密码已修改，请重新登录。')
  expect([...lost]).toHaveLength(4)
})

test('a forgotten password is replaced, and the old one refused', async () => {
  const account = '13800000002'
  const phone = await openPhone()
  await askForCode(phone, account)
  await expectPage(phone, 'FrmCheckCaptcha')
  await phone.goBack()
  await sentCode(account)
  await tap(phone, '密码登录')
  await tap(phone, '重设密码')
  expect(await front(phone).getByPlaceholder('请输入手机号').inputValue()).toBe(account)
  await resetPassword(phone, account, '12345')
  await see(phone, '密码不能少于6位')
  await type(phone, '请输入新密码', NEW)
  await tap(phone, '重置密码')
  await hear(phone, '密码已修改，请重新登录。')
  await expectPage(phone, 'FrmLogin')

  await tap(phone, '密码登录')
  await type(phone, '密码', OLD)
  await tap(phone, '登录')
  await hear(phone, '请先阅读并同意')
  await tap(phone, '我已阅读并同意')
  await tap(phone, '登录')
  await hear(phone, '账号或密码错误')
  await hear(phone, '登录失败，请确认信息后重新登录。')
  await type(phone, '密码', NEW)
  await tap(phone, '登录')
  await expectPage(phone, 'FrmHome')
})

test('who changes the password while signed in has to sign in again, with nothing to go back to', async () => {
  const account = '13800000006'
  const phone = await openPhone()
  await signInByCode(phone, account)
  await openSettings(phone)
  await tap(phone, '设置密码')
  await type(phone, '请输入手机号', account)
  await resetPassword(phone, account, NEW)
  await expectPage(phone, 'FrmLogin')
  await expect.poll(() => phone.locator('[data-page]').count()).toBe(1)
  await phone.reload()
  await expectToStay(phone, 'FrmLogin')
})

test('a deleted account stays out, with and without the server, and its number begins anew', async () => {
  const account = '13800000003'
  const phone = await openPhone()
  await signInByCode(phone, account)
  await openSettings(phone)
  await tap(phone, '注销账号')
  await tap(phone, '确认')
  await hear(phone, '请先阅读并同意注销条款')
  await tap(phone, '我确认要注销')
  await tap(phone, '确认')
  await hear(phone, '账号已注销')
  // not even a restart at once, before the login page has come by itself
  await cutNetwork(phone.context())
  await phone.reload()
  await expectToStay(phone, 'FrmLogin')
  await restoreNetwork(phone.context())
  await phone.reload()
  await expectToStay(phone, 'FrmLogin')
  await askForCode(phone, account)
  await type(phone, '请输入验证码', await sentCode(account))
  await tap(phone, '提交验证码')
  await expectPage(phone, 'FrmRegister')
})

test('a new workspace needs a name', async () => {
  const phone = await openPhone()
  await signInByCode(phone, '13800000001')
  await tap(phone, '我的')
  await tap(phone, '新建工作间')
  await tap(phone, '确定')
  await hear(phone, '名称不能为空')
  await type(phone, '请输入...', '展陈工坊')
  await tap(phone, '确定')
  // its page opens at once
  await expectPage(phone, 'DlgManageTeamMember')
  await see(phone, '展陈工坊')
  await see(phone, '总数：1')
})

test('the log can be copied, and holds no token', async () => {
  const phone = await openPhone({ permissions: ['clipboard-read', 'clipboard-write'] })
  const hold = (text: string) => holdFinger(phone, phone.getByText(text).locator('visible=true').last())
  const token = await tokenOf(phone)
  await hold('让团队的每件事都有着落')
  await tap(phone, '更多设置')
  await tap(phone, '查看日志')
  await hold('app.onLaunch')
  await hear(phone, '日志已复制')
  const copied = await phone.evaluate(() => navigator.clipboard.readText())
  expect(copied.split('\n').length).toBe(await front(phone).locator('li').count())
  expect(copied).not.toContain(token)
})

test('pages that nothing leads to open by their addresses, some only once somebody has signed in', async () => {
  const phone = await openPhone()
  const addressed = (name: string) => `${phone.url().split('#')[0]!}#/pages/apps/auth/pages/${name}`
  const write = (name: string) => phone.evaluate(url => void (location.href = url), addressed(name))
  /** A press before the page stands in the browser's history would be one out of the app. */
  const openWritten = async (name: string) => {
    await write(name)
    await expectPage(phone, name)
    await expect
      .poll(() => phone.evaluate(() => `${history.state?.depth} ${location.hash}`))
      .toBe(`1 #/pages/apps/auth/pages/${name}`)
  }
  await expectPage(phone, 'FrmLogin')
  await write('FrmGetPassword')
  await expectToStay(phone, 'FrmLogin')
  await openWritten('FrmDownload')
  await phone.goBack()
  await expectPage(phone, 'FrmLogin')

  await signIn(phone, '13800000006')
  for (const name of ['FrmGetPassword', 'FrmModifyName', 'FrmAgreement']) {
    await openWritten(name)
    await phone.goBack()
    await expectPage(phone, 'FrmHome')
  }
  // a link that starts the app
  const other = await phone.context().newPage()
  await other.goto(addressed('FrmAuth'))
  await expectPage(other, 'FrmAuth')
  await tap(other, '开始体验（5）')
  await expectPage(other, 'FrmHome')
})

test('on a desk the app runs inside a phone, until the window gets narrow', async () => {
  const desk = await openPhone({ viewport: { width: 1280, height: 800 }, isMobile: false, hasTouch: false })
  const app = desk.url().split('#')[0]!
  const page = new URL('static/pc.html', app).href
  await desk.goto(page)
  await desk.frameLocator('iframe').getByText('验证码登录').waitFor()
  expect(await desk.locator('iframe').boundingBox()).toMatchObject({ width: 348, height: 745 })

  const [width, height, pixels] = await desk.getByAltText('二维码').evaluate((image: HTMLImageElement) => {
    const { naturalWidth, naturalHeight } = image
    const canvas = new OffscreenCanvas(naturalWidth + 40, naturalHeight + 40).getContext('2d')!
    canvas.fillStyle = '#fff'
    canvas.fillRect(0, 0, naturalWidth + 40, naturalHeight + 40)
    canvas.drawImage(image, 20, 20)
    const { width, height, data } = canvas.getImageData(0, 0, naturalWidth + 40, naturalHeight + 40)
    return [width, height, [...data]] as const
  })
  const scanned = new URL(jsQR(new Uint8ClampedArray(pixels), width, height)!.data)
  expect(scanned.port + scanned.pathname).toBe(new URL(app).port + new URL(app).pathname)

  await desk.setViewportSize({ width: 769, height: 800 })
  await desk.waitForTimeout(300)
  expect(desk.url()).toBe(page)
  await desk.setViewportSize({ width: 768, height: 800 })
  await expectPage(desk, 'FrmLogin')
})
