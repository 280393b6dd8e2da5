/*
 * Opens the popups for a name and for a time on a test page and checks what each way out of them
 * reports: confirming, cancelling, tapping beside them, going back or Escape. `expectAnswers`
 * reads the report, waits until the overlay is gone and clears the list, so each round starts
 * empty.
 */
import { rm } from 'node:fs/promises'
import { afterAll, expect, test } from 'vitest'
import { buildWithTestPages } from './frame/build'
import { app, front, openPhone, signIn, tap, type } from './harness'

// Has to be set before a phone opens, and `afterAll` deletes whatever folder stands here, so it
// must be the build made for this test.
app.dist = await buildWithTestPages()
afterAll(() => rm(app.dist, { recursive: true, force: true }))

test('a name and a time are asked for in popups', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await phone.evaluate("openTestPage('FrmPopups')")
  const typed = () => front(phone).locator('.typed').innerText()
  const expectAnswers = async (answers: string) => {
    await expect.poll(() => front(phone).locator('.answers').innerText()).toBe(answers)
    // the page below can be tapped again only once the popup is away
    await expect.poll(() => phone.locator('.van-overlay:visible').count()).toBe(0)
    await tap(phone, '清空')
  }
  const rename = async (name: string, button = '改名') => {
    await tap(phone, button)
    // Waits for the focus, because the keys pressed later go to whichever element has it.
    await expect.poll(() => phone.evaluate('document.activeElement.placeholder')).toBe('请输入文件名')
    await type(phone, '请输入文件名', name)
  }

  await rename('平面图')
  await phone.keyboard.press('Enter')
  await expectAnswers('确定 平面图 confirm')
  await rename('灯位图')
  await tap(phone, '取消')
  await expectAnswers('cancel')
  await rename('动线图')
  await phone.touchscreen.tap(200, 300)
  await expectAnswers('close')
  // Closing the popup reports no name, yet the page keeps what was typed.
  expect(await typed()).toBe('动线图')
  await rename('一个长得放不下的名字一个长得放不下的名字')
  await phone.goBack()
  await expectAnswers('close')
  await rename('门票')
  await phone.keyboard.press('Escape')
  await expectAnswers('close')

  await rename('第一行', '改内容')
  // With Shift, Enter breaks the line and the popup stays open. Alone it confirms, and the break
  // reads as a space in the answer.
  await phone.keyboard.press('Shift+Enter')
  await phone.keyboard.type('第二行')
  await phone.keyboard.press('Enter')
  await expectAnswers('确定 第一行 第二行 confirm')

  await tap(phone, '选时间')
  await tap(phone, '确定')
  // Time is in minutes since midnight: 545 is 9:05, and 10:05 below is 605.
  await expectAnswers('选定{"date":"2026-11-18","time":545} 关闭')
  await tap(phone, '选时间')
  await tap(phone, '21')
  await tap(phone, '10时')
  await tap(phone, '确定')
  await expectAnswers('选定{"date":"2026-11-21","time":605} 关闭')
  await tap(phone, '选时间')
  // The popup starts from the 18th at 9:05 again. One key moves the day to the 19th, one the hour
  // to 10, and the wheel takes the minutes from 5 to 10, which gives 610.
  await phone.getByRole('group', { name: '2026年11月18日' }).press('ArrowRight')
  const wheel = phone.locator('.van-picker-column')
  await wheel.first().press('ArrowDown')
  await wheel.last().hover()
  await phone.mouse.wheel(0, 100)
  await tap(phone, '确定')
  await expectAnswers('选定{"date":"2026-11-19","time":610} 关闭')
  await tap(phone, '选时间')
  await tap(phone, '19')
  await tap(phone, '取消')
  await expectAnswers('关闭')
})
