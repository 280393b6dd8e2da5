import { rm } from 'node:fs/promises'
import { afterAll, test } from 'vitest'
import { buildWithTestPages } from './frame/build'
import { app, codeToScan, expectPage, expectToStay, openPhone, see, signIn, tap, type Phone } from './harness'

app.dist = await buildWithTestPages()
afterAll(() => rm(app.dist, { recursive: true, force: true }))

/** What a scanner does with the code of a web page. */
async function scan(phone: Phone, token: string) {
  const options = { body: { token } }
  await phone.evaluate(`navigateTo(${JSON.stringify({ url: '/pages/apps/auth/pages/FrmScanLogin', options })})`)
  await see(phone, '登录网页版')
}

test('a scanned web page is signed in when the user says so, and once', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  const web = await openPhone()

  await scan(phone, await codeToScan(web))
  await tap(phone, '取消登录')
  await expectPage(phone, 'FrmHome')
  await web.reload()
  await expectToStay(web, 'FrmLogin')

  const code = await codeToScan(web)
  await scan(phone, code)
  await tap(phone, '登录')
  await expectPage(phone, 'FrmHome')
  await web.reload()
  await expectToStay(web, 'FrmHome')
  await expectPage(phone, 'FrmHome')

  await scan(phone, code)
  await tap(phone, '登录')
  await see(phone, '二维码已失效，请刷新后重新扫描')
  await expectPage(phone, 'FrmHome')
})

/** The phone's camera sees the page of another browser. */
const pointAt = async (phone: Phone, web: Phone) => {
  const picture = `data:image/png;base64,${(await web.screenshot()).toString('base64')}`
  await phone.evaluate(async src => {
    const image = Object.assign(new Image(), { src })
    await image.decode()
    const canvas = Object.assign(document.createElement('canvas'), { width: image.width, height: image.height })
    const draw = () => canvas.getContext('2d')!.drawImage(image, 0, 0)
    setInterval(draw, 50)
    navigator.mediaDevices.getUserMedia = async () => canvas.captureStream()
  }, picture)
}

test('the scanner reads the code of the web version, and can be closed', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000003')
  const web = await openPhone()
  await web.goto(new URL('/web', web.url()).href)
  await pointAt(phone, web)

  await phone.getByLabel('扫一扫').tap()
  await see(phone, '登录网页版')
  await tap(phone, '登录')
  await see(web, '已登录：陈思远')

  await phone.evaluate(() => {
    navigator.mediaDevices.getUserMedia = async () => document.createElement('canvas').captureStream()
  })
  await phone.getByLabel('扫一扫').tap()
  await see(phone, '将二维码放入框内')
  await tap(phone, '取消')
  await phone.getByText('将二维码放入框内').waitFor({ state: 'detached' })
})

test('without a token nothing can be confirmed', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000002')
  await scan(phone, '')
  await tap(phone, '登录')
  await see(phone, '扫码出错，请稍后重试')
  await expectPage(phone, 'FrmScanLogin')
})
