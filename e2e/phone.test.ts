/*
 * Walks the packaged app through whole tasks on a simulated Android phone and iPhone, with a
 * `NativeSide` answering what would go to the phone itself. `install` starts most walks: it opens
 * the packaged files, enters the team server's address and signs in. From there the taps go to the
 * page, while the checks read both the page and the calls the native side has recorded. Answers
 * can be replaced halfway through a walk and then hold for later calls. The walks that sign in end
 * by requiring `unanswered` to be empty, so a call to a plugin method the system lacks fails them.
 */
import { rm, writeFile } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { BrowserContext } from 'playwright-core'
import { toString } from 'qrcode'
import { afterAll, expect, test, vi } from 'vitest'
import { PushType_Message_New } from '@/model/constants'
import { TopicClass } from '@/model/messages'
import { dayOf } from '../server/days'
import { sharedEvent, shareId } from '../server/demo/shares'
import {
  browserArgs,
  cutNetwork,
  expectPage,
  expectToStay,
  front,
  hear,
  holdFinger,
  openPhone,
  pauseBetweenTaps,
  records,
  see,
  serverRoot,
  signInByCode,
  tap,
  type Phone,
} from './harness'
import { NativeSide, PACKAGE } from './phone/nativeSide'

/**
 * The process id keeps two runs on one machine from sharing a camera picture. Nothing is at this
 * path until the scanning walk writes it.
 */
const camera = join(tmpdir(), `vantrel-phone-${process.pid}.mjpeg`)
afterAll(() => rm(camera, { force: true }))
// Added while the module loads, ahead of its tests, since a browser takes its flags only at
// launch. The second flag grants camera and microphone without the browser's own question, which
// no test could tap.
browserArgs.push(
  '--use-fake-device-for-media-stream',
  '--use-fake-ui-for-media-stream',
  `--use-file-for-fake-video-capture=${camera}`,
  // the packaged app has no browser around it that would follow a swipe too
  '--overscroll-history-navigation=0',
)

// each walk is several roads long
vi.setConfig({ testTimeout: 150_000 })
const systems = ['android', 'ios'] as const
const room = '秋季新品发布会'
const later = <Value>(value: Value, time: number) => new Promise<Value>(done => setTimeout(() => done(value), time))
const picture = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mP8z8Dwn4EIAAAKVgP9Xk2cAQAAAABJRU5ErkJggg==',
  'base64',
)
/** Half a second of silence, which is enough for a player of films. */
function film() {
  // A WAV file: 44 bytes of header, then 8000 bytes that stay zero, which is silence in 16-bit
  // sound. At 8000 samples a second and two bytes each, that makes 16000 bytes a second, so half a
  // second.
  const sound = Buffer.alloc(44 + 8000)
  // The zeros after RIFF hold the place of the length, which is written next.
  sound.write('RIFF\0\0\0\0WAVEfmt \x10\0\0\0\x01\0\x01\0', 'latin1')
  // RIFF counts what follows its first eight bytes, so 8044 - 8 = 8036 goes here.
  sound.writeUInt32LE(sound.length - 8, 4)
  sound.writeUInt32LE(8000, 24)
  sound.writeUInt32LE(16_000, 28)
  sound.write('\x02\0\x10\0data', 32, 'latin1')
  sound.writeUInt32LE(8000, 40)
  return sound
}

/** Told to the app alone, since this browser has a gesture of its own, as no web view has. */
const swipeBack = (phone: Phone) =>
  phone.evaluate(() => {
    // Defined inside the callback, because Playwright sends only the function's text to the page
    // and nothing around it would be found there.
    const finger = (clientX: number) => new Touch({ identifier: 1, target: document.body, clientX, clientY: 400 })
    const tell = (type: string, at: number, isDown: boolean) =>
      document.body.dispatchEvent(
        new TouchEvent(type, { bubbles: true, touches: isDown ? [finger(at)] : [], changedTouches: [finger(at)] }),
      )
    // The finger goes from 5 to 180 without a move in between. At its end `touches` is empty, as
    // the finger is gone, and only `changedTouches` says where it left.
    tell('touchstart', 5, true)
    tell('touchend', 180, false)
  })

/** The packaged app asks its own files until somebody tells it where the team server is. */
async function install(native: NativeSide, account: string): Promise<Phone> {
  const phone = await openPhone({}, { url: PACKAGE, prepare: native.prepare })
  // The way to the server's address is a long press on the slogan. Several copies of that text can
  // be in the page, so the last visible one is held.
  await holdFinger(phone, phone.getByText('让团队的每件事都有着落').locator('visible=true').last())
  await tap(phone, '更多设置')
  // nobody copies the slash at its end
  await front(phone).getByPlaceholder('rootUrl').fill(serverRoot().slice(0, -1))
  await tap(phone, '保存')
  await expectPage(phone, 'FrmLogin')
  await signInByCode(phone, account)
  return phone
}

async function choose(phone: Phone, name: string, buffer: Buffer, open: () => Promise<unknown>) {
  // The wait has to be in place before `open` runs, or a chooser that opens at once would be
  // missed. `Promise.all` evaluates its entries in this order.
  const [chooser] = await Promise.all([phone.waitForEvent('filechooser'), open()])
  await chooser.setFiles({ name, mimeType: '', buffer })
}

async function add(phone: Phone, kind: string) {
  await front(phone).getByLabel('新建').tap()
  await tap(phone, kind)
}

// one after the other in the same room, so each has files of his own there
test.each([
  ['android', '13800000001', '周敏'],
  ['ios', '13800000002', '李晓明'],
] as const)(
  'on %s a photo, a voice and a file go into a chat, and out of it to other apps',
  async (system, account, name) => {
    // The phone's answer takes 5.5 seconds. The call is recorded before it is answered, so the
    // count below is 1 while the question still stands, and the 7 seconds after it outlast the
    // answer by about 1.5.
    const native = new NativeSide(system, {
      'Camera.requestPermissions': () => later({ data: { camera: 'granted' } }, 5500),
    })
    const phone = await install(native, account)
    await tap(phone, '消息')
    await tap(phone, room)
    await add(phone, '图片')
    await tap(phone, '拍摄')
    await expect.poll(() => native.count('Camera.requestPermissions')).toBe(1)
    // who reads the system's question for long taps once more; whatever the test looks at meanwhile would count as a tap
    await phone.waitForTimeout(7000)
    await choose(phone, '现场.png', picture, () => tap(phone, '打开相机'))

    // larger than what goes over the bridge at once
    await choose(phone, '报价.docx', Buffer.alloc(7 * 2 ** 20, 1), () => add(phone, '文件'))
    await see(phone, '报价.docx')
    await choose(phone, '样片.mp4', film(), () => add(phone, '文件'))

    // iPhones refuse to read what they have recorded themselves
    if (system === 'ios')
      await phone.evaluate(() => (OfflineAudioContext.prototype.decodeAudioData = () => Promise.reject(new Error())))
    await add(phone, '语音')
    await front(phone).getByLabel('开始录音').tap()
    // `: 2 s` fits and `: 1 s` doesn't, so at least two seconds are recorded before the stop.
    await expect.poll(() => front(phone).getByRole('timer').innerText()).toMatch(/: [2-9]\d* s/)
    await front(phone).getByLabel('停止录音').tap()
    // The usual check answers `prompt`, so the app has to ask, and once is enough.
    expect(native.count('Microphone.requestPermissions')).toBe(1)
    // Picture, document, film and recording make four entries under the sender's name. Sending
    // waits until all of them are there.
    await expect
      .poll(() =>
        front(phone)
          .getByText(new RegExp(`^${name} . \\d`))
          .count(),
      )
      .toBe(4)
    await tap(phone, '发送')
    // A voice message shows its length, such as 2”. The last one is the newest, since the room can
    // hold older ones.
    await front(phone)
      .locator('.room')
      .getByText(/^\d+”$/)
      .last()
      .tap()
    await expect.poll(() => front(phone).locator('.file-plays').count()).toBe(1)
    await front(phone).locator('.room').getByLabel('样片.mp4').last().tap()
    await expectToStay(phone, 'DlgVideo')
    // The Android bridge script leaves every full screen by itself, so there the dialog is closed
    // by its own button. On an iPhone, leaving the full screen must be enough to return to the
    // room.
    if (system === 'android') await front(phone).getByLabel('关闭').tap()
    else await phone.evaluate(() => document.exitFullscreen())
    await expectToStay(phone, 'FrmMessageRoom')
    await front(phone).locator('.room').getByText('报价.docx').last().tap()
    await expectPage(phone, 'DlgDocViewer')
    await front(phone).getByLabel('下载').tap()
    await expect.poll(() => native.count('Share.share')).toBe(1)
    // The document of 7 MiB has to leave in pieces: three calls in sum, however they divide
    // between writing and appending.
    expect(native.count('Filesystem.writeFile') + native.count('Filesystem.appendFile')).toBe(3)
    expect(native.unanswered).toEqual([])
  },
)

test.each(systems)(
  'on %s a reminder is set, a code scanned, and what was refused leads to the settings',
  async system => {
    const native = new NativeSide(system)
    const phone = await install(native, '13800000003')
    // A second, ordinary page only draws the code, and its screenshot becomes what the camera
    // sees.
    const paper = await openPhone()
    await paper.waitForLoadState()
    await paper.setContent(await toString(`https://vantrel.example/app?s=${shareId(sharedEvent)}`, { type: 'svg' }))
    // Motion JPEG is simply one JPEG after another, so twenty copies make a still film. It must be
    // written before the scanner starts the camera.
    await writeFile(
      camera,
      Buffer.concat(Array<Buffer>(20).fill(await paper.screenshot({ type: 'jpeg', quality: 90 }))),
    )
    await phone.getByLabel('扫一扫').tap()
    await expectPage(phone, 'FrmEventDetail')
    await phone.goBack()
    await expectPage(phone, 'FrmHome')

    // The first scan went through, so from here on the same button meets a refusal. The button to
    // the settings is worded differently on each system.
    native.answer('Camera.checkPermissions', () => ({ data: { camera: 'denied' } }))
    await phone.getByLabel('扫一扫').tap()
    await tap(phone, system === 'ios' ? '去开启' : '立即设置')
    await expect.poll(() => native.count('NativeSettings.open')).toBe(1)

    // the group meets on working days, and this runs on any; a day that was looked at stays its own
    records().run(
      `UPDATE events SET repeatRule = '{"unit":1,"interval":1}' WHERE title = '设计组站会' AND repeatRule NOT LIKE '%made%'`,
    )
    // Sets the page's clock alone to nine in the morning of the current day, so the hour of the
    // run doesn't matter to the schedule.
    await phone.clock.setSystemTime(`${dayOf(Date.now())}T09:00:00+08:00`)
    await tap(phone, '日程')
    const reminder = phone.locator('.schedule', { hasText: '设计组站会' }).getByRole('button').last()
    await reminder.tap()
    await tap(phone, '提前15分钟')
    await hear(phone, '设置提醒成功')
    expect(native.count('CapacitorCalendar.createEvent')).toBe(1)
    // its owner has deleted the entry in the phone's own calendar
    native.answer('CapacitorCalendar.deleteEvent', () => ({ error: { message: 'Event not found.' } }))
    // The usual answer stays at `prompt` whatever was granted before, so the permission given
    // above has to be set by hand.
    native.answer('CapacitorCalendar.checkPermission', () => ({ data: { result: 'granted' } }))
    await pauseBetweenTaps(phone)
    await reminder.tap()
    await tap(phone, '取消提醒')
    // Must appear although deleting the calendar entry fails: an entry that is already gone counts
    // as cancelled.
    await hear(phone, '已取消提醒')
    expect(native.unanswered).toEqual([])
  },
)

test.each(systems)('on %s a picture is saved into the album, and only an iPhone goes back by a swipe', async system => {
  const native = new NativeSide(system)
  const phone = await install(native, '13800000002')
  await tap(phone, room)
  await expectPage(phone, 'FrmEventDetail')
  await holdFinger(phone, front(phone).getByLabel('主视觉.svg'))
  await tap(phone, '保存')
  await hear(phone, '图片已经保存到您的相册')
  const { options } = native.calls.find(({ name }) => name === 'Media.savePhoto')!
  // On Android the album's path starts with the `/media` that the phone named. For iOS the empty
  // object matches whatever options came, so only the call itself is checked.
  expect(options).toMatchObject(system === 'android' ? { albumIdentifier: '/media/Vantrel' } : {})

  await expect.poll(() => phone.locator('.van-overlay:visible').count()).toBe(0)
  await front(phone)
    .locator('.event-head')
    .tap({ position: { x: 300, y: 20 } })
  await front(phone).locator('.event-head').getByLabel('添加评论').tap()
  await tap(phone, '发布')
  await expectPage(phone, 'DlgContentEditor')
  // a finger that strays to the edge costs nobody his words
  await swipeBack(phone)
  await expectToStay(phone, 'DlgContentEditor')
  await phone.goBack()
  await expectPage(phone, 'FrmEventDetail')
  await swipeBack(phone)
  // The same swipe that the editor ignored on both systems now leads an iPhone home and leaves
  // Android where it was.
  await expectToStay(phone, system === 'ios' ? 'FrmHome' : 'FrmEventDetail')

  // Earlier steps may have read the clipboard already, so only the difference counts.
  const looks = native.count('Clipboard.read')
  await native.fire(system === 'ios' ? 'App.resume' : 'App.appStateChange', { isActive: true })
  await expect.poll(() => native.count('Clipboard.read')).toBe(looks + 1)
  // the next look would follow after a second
  await phone.waitForTimeout(2000)
  // On iOS each read itself fires `App.appStateChange`, away and back. An app that took this for a
  // return would read again and again, and the count would have grown by now.
  expect(native.count('Clipboard.read')).toBe(looks + 1)
  expect(native.unanswered).toEqual([])
})

test.each(systems)('on %s a tapped notification opens its chat, also when the app was closed', async system => {
  const native = new NativeSide(system)
  const phone = await install(native, '13800000002')
  expect(native.count('PushNotifications.register')).toBe(system === 'ios' ? 1 : 0)
  const topic = records().get<{ idCode: string }>(
    'SELECT topics.idCode FROM topics JOIN events ON events.idCode = topics.event WHERE events.title = ?',
    room,
  )
  const message = { topic: { ...topic, classCodes: [TopicClass.Topic] } }
  // The inner `data` is a string of JSON within the notification, so the app has to parse it.
  const notification = { data: { type: PushType_Message_New, data: JSON.stringify({ message }) } }
  // Has to come before the event: while a listener is known, the event would go to the old page.
  // With none it is kept, and handed over when the reloaded app starts listening.
  native.forgetApp()
  await native.fire('PushNotifications.pushNotificationActionPerformed', { notification }, true)
  await phone.reload()
  await expectPage(phone, 'FrmMessageRoom')
  await see(phone, room)

  if (system === 'android') {
    await native.fire('App.backButton', { canGoBack: true })
    await expectPage(phone, 'FrmHome')
    // With nothing left to go back to, the button must put the app away instead of leaving the
    // page.
    await native.fire('App.backButton', { canGoBack: false })
    await expect.poll(() => native.count('App.minimizeApp')).toBe(1)
  }

  // The kept notification was handed out once and is gone, so this start leads home, and it must
  // do so without the network.
  await cutNetwork(phone.context())
  native.forgetApp()
  await phone.reload()
  await expectPage(phone, 'FrmHome')
  expect(native.unanswered).toEqual([])
})

test('an engine that is too old says what to update, and opens the app once it is newer', async () => {
  const native = new NativeSide('android')
  const prepare = async (context: BrowserContext) => {
    await native.prepare(context)
    await context.addInitScript(() => localStorage.isNew || Reflect.deleteProperty(Array.prototype, 'at'))
  }
  const phone = await openPhone({}, { url: PACKAGE, prepare })
  await see(phone, '请更新手机系统')
  // The script that removes `at` runs again at the reload, but local storage outlives the page, so
  // it finds this mark and leaves the method in place.
  await phone.evaluate(() => (localStorage.isNew = 'yes'))
  await phone.reload()
  await expectPage(phone, 'FrmLogin')
})
