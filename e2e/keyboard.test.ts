import type { Locator } from 'playwright-core'
import { expect, test } from 'vitest'
import { demoId } from '../server/demo/ids'
import { personId, workspaceId } from '../server/demo/people'
import { eventRow } from '../server/features/events/access'
import { setEventTimes } from '../server/features/schedules/times'
import { run } from '../server/protocol'
import { newSession, signIn as letIn } from '../server/sessions'
import { addUser } from '../server/users'
import { EventClass } from '../src/model/eventClasses'
import { inviteMembers } from '../src/model/teams'
import {
  expectPage,
  front,
  openPhone,
  passTime,
  restoreNetwork,
  see,
  signIn,
  slowNetwork,
  tap,
  team,
  type Phone,
} from './harness'

const desk = { viewport: { width: 1280, height: 800 }, isMobile: false, deviceScaleFactor: 1 }

/** What the keyboard is at, as a screen reader would say it. */
const focused = (phone: Phone) =>
  phone.evaluate(() => {
    const { ariaLabel, innerText, placeholder } = document.activeElement as HTMLInputElement
    return (ariaLabel || innerText || placeholder || '').replace(/\s+/g, ' ').trim()
  })

/** Goes on with the Tab key until it is there, in few steps. */
async function reach(phone: Phone, name: string, most = 60) {
  const passed = []
  for (let steps = 0; steps < most; steps++) {
    await phone.keyboard.press('Tab')
    const now = await focused(phone)
    if (now.startsWith(name)) return
    passed.push(now)
  }
  throw new Error(`${name} isn't among ${passed.join(' | ')}`)
}
const press = async (phone: Phone, name: string, most?: number) => {
  await reach(phone, name, most)
  await phone.keyboard.press('Enter')
}

test('a day’s work is done by keyboard alone', async () => {
  // the same day whenever this runs, in a year that is shown
  const year = new Date().getFullYear() + 2
  const times = { startTime: `${year}-03-01T01:00:00.000Z`, endTime: `${year}-03-11T10:00:00.000Z` }
  setEventTimes(team(), eventRow(team(), demoId(EventClass.Event, '秋季新品发布会'))!, times)
  const phone = await openPhone(desk)
  await signIn(phone, '13800000001')

  // search, and open what was found
  await press(phone, '关键字')
  await expectPage(phone, 'FrmSearch')
  const field = front(phone).getByPlaceholder('关键字')
  await expect.poll(() => field.evaluate(one => one === document.activeElement)).toBe(true)
  await phone.keyboard.type('秋季新品')
  await phone.keyboard.press('Enter')
  await front(phone).locator('.qn-row', { hasText: '秋季新品发布会' }).first().waitFor()
  await press(phone, '秋季新品发布会')
  await expectPage(phone, 'FrmEventDetail')
  // a page begins at its name
  await expect.poll(() => focused(phone)).toBe('秋季新品发布会')
  expect(await front(phone).evaluate(page => getComputedStyle(page).outlineStyle)).toBe('none')
  await front(phone).getByLabel('添加内容').waitFor()

  await expect.poll(() => phone.title()).toBe('秋季新品发布会 - Vantrel')

  // a date: the card at hand shows what can be set
  await see(phone, '3月11日')
  await press(phone, `${year}年 3月11日`)
  await phone.getByRole('dialog', { name: '选择时间' }).waitFor()
  await reach(phone, `${year}年3月11日`, 2)
  await phone.keyboard.press('ArrowRight')
  const hour = phone.getByRole('spinbutton', { name: '小时' })
  expect(await hour.getAttribute('aria-valuetext')).toBe('18时')
  await reach(phone, '小时', 6)
  await phone.keyboard.press('ArrowUp')
  await expect.poll(() => hour.getAttribute('aria-valuetext')).toBe('17时')
  await press(phone, '确定', 6)
  await front(phone).getByRole('button', { name: '3月12日' }).waitFor()

  // a tick, and the words beside it
  const task = front(phone).getByRole('checkbox', { name: '媒体与嘉宾名单' })
  await reach(phone, '媒体与嘉宾名单')
  await phone.keyboard.press('Space')
  await expect.poll(() => task.getAttribute('aria-checked')).toBe('true')
  await press(phone, '媒体与嘉宾名单', 1)
  const words = phone.locator('textarea:visible')
  await expect.poll(() => words.inputValue()).toBe('媒体与嘉宾名单')
  await phone.keyboard.press('Escape')

  // a switch
  await front(phone).getByRole('button', { name: '李晓明 等9人' }).focus()
  await phone.keyboard.press('Enter')
  const who = phone.getByRole('switch', { name: '陈思远' })
  await who.waitFor()
  await reach(phone, '陈思远 待办', 12)
  await phone.keyboard.press('Space')
  await expect.poll(() => who.getAttribute('aria-checked')).toBe('true')
  await phone.keyboard.press('Escape')
  await who.waitFor({ state: 'detached' })

  // what opens takes the keyboard along, and gives it back
  await press(phone, '菜单', 100)
  await phone.getByRole('dialog', { name: '菜单' }).waitFor()
  await reach(phone, '完成', 1)
  await phone.keyboard.press('Escape')
  await expect.poll(() => focused(phone)).toBe('菜单')

  // write
  await press(phone, '添加内容', 80)
  await phone.getByRole('dialog', { name: '添加' }).waitFor()
  await press(phone, '成果', 6)
  await front(phone).locator('.ql-editor').waitFor()
  await expect.poll(() => phone.evaluate(() => document.activeElement?.className)).toContain('ql-editor')
  await phone.keyboard.type('签到在大厅左侧')
  await press(phone, '保存', 40)
  await expectPage(phone, 'FrmEventDetail')
  await see(phone, '签到在大厅左侧')

  // and back to where it was found
  await press(phone, '返回', 80)
  await expectPage(phone, 'FrmSearch')
  await expect.poll(() => focused(phone)).toContain('秋季新品发布会')
})

test('whoever presses a button by keyboard, or chooses there, goes on where he was', async () => {
  const phone = await openPhone(desk)
  await signIn(phone, '13800000001')
  const isAt = (place: string) => phone.locator(place).and(phone.locator(':focus')).waitFor()

  const rows = front(phone).locator('.project-row')
  await see(phone, '加载更多')
  const before = await rows.count()
  // the rows take their time, and meanwhile the button is gone
  await slowNetwork(phone.context(), 700)
  await press(phone, '加载更多', 80)
  await expect.poll(() => rows.count()).toBeGreaterThan(before)
  await expect.poll(() => rows.nth(before).evaluate(row => row.contains(document.activeElement))).toBe(true)
  await restoreNetwork(phone.context())

  await tap(phone, '秋季新品发布会')
  await front(phone).getByLabel('添加内容').tap()
  await phone.locator('.tools').getByText('任务', { exact: true }).tap()
  await isAt('.item-editor-text')
  await phone.keyboard.type('横幅')
  await press(phone, '继续添加', 8)
  await phone.keyboard.type('电源')
  expect(await phone.locator('.item-editor-text').inputValue()).toBe('电源')
  await phone.keyboard.press('Escape')

  await tap(phone, '对话')
  const field = front(phone).getByLabel('消息', { exact: true })
  await field.focus()
  await phone.keyboard.type('到了')
  await press(phone, '发送', 3)
  await phone.keyboard.type('好')
  expect(await field.inputValue()).toBe('好')
  await front(phone).getByRole('log').getByText('到了').waitFor()
  await front(phone).getByLabel('选人').focus()
  await phone.keyboard.press('Enter')
  await phone.getByRole('checkbox', { name: '李晓明' }).tap()
  await tap(phone, '完成')
  await see(phone, '李晓明')
  await isAt('[aria-label="消息"]')
  await phone.keyboard.type('的')
  expect(await field.inputValue()).toBe('好的')
})

test('keys scroll what was just opened, or chosen by a click', async () => {
  const phone = await openPhone({ ...desk, hasTouch: false })
  await signIn(phone, '13800000001')
  const scrolls = async (key: string) => {
    await phone.keyboard.press(key)
    await expect
      .poll(() => front(phone).evaluate(page => [...page.querySelectorAll('*')].some(({ scrollTop }) => scrollTop > 0)))
      .toBe(true)
  }
  await tap(phone, '秋季新品发布会')
  await see(phone, '媒体与嘉宾名单')
  await scrolls('PageDown')
  await phone.goBack()
  await tap(phone, '待办')
  await see(phone, '采购申请')
  await scrolls('Space')
})

test('whoever answers by keyboard stays at what he has answered', async () => {
  const { idCode } = addUser(team(), { account: '13911110002', name: '韩雪' })
  const session = newSession(team(), 'boss')
  letIn(team(), session, personId('周敏'))
  const vars = { personList: [{ idCode }] }
  await run(team(), inviteMembers, session, { object: { idCode: workspaceId('山岚设计') }, vars })
  const phone = await openPhone(desk)
  await signIn(phone, '13911110002')
  await press(phone, '消息', 80)
  await see(phone, '邀请您加入工作间')
  await press(phone, '通知', 80)
  await expectPage(phone, 'DlgMessageNoticeList')
  await front(phone).getByRole('button', { name: '同意' }).waitFor()
  await press(phone, '同意', 20)
  await phone.getByRole('dialog', { name: '询问' }).waitFor()
  await press(phone, '确定', 4)
  await see(phone, '已同意')
  await expect.poll(() => focused(phone)).toBe('已同意')
})

/** What the phone's own keyboard leaves of the window. */
const leave = (phone: Phone, height: number) =>
  phone.evaluate(seen => {
    Object.defineProperty(visualViewport, 'height', { value: seen, configurable: true })
    visualViewport!.dispatchEvent(new Event('resize'))
  }, height)
const edges = async (place: Locator) => {
  const { y, height } = (await place.boundingBox())!
  return { top: y, bottom: y + height }
}

test.each([
  ['a phone', 390, 844, 520],
  // there it stands in a dialog
  ['a tablet', 1024, 768, 360],
])(
  'on %s the keyboard covers neither the field of a question nor its buttons',
  async (_device, width, height, left) => {
    const phone = await openPhone({ viewport: { width, height }, deviceScaleFactor: 1 })
    await signIn(phone, '13800000001')
    await tap(phone, '我的')
    await tap(phone, '山岚设计')
    await phone.getByLabel('修改名称').tap()
    const question = phone.getByRole('dialog', { name: '修改空间名称' })
    const field = question.getByRole('textbox')
    const confirm = question.getByText('确定', { exact: true })
    await field.waitFor()
    await leave(phone, left)
    await expect.poll(async () => (await edges(confirm)).bottom).toBeLessThan(left)
    expect((await edges(field)).bottom).toBeLessThan((await edges(confirm)).top)
  },
)

test.each([
  ['a tablet', 1024, 768, 360],
  ['a phone on its side', 844, 390, 190],
])('on %s a dialog stands above the keyboard, with its buttons', async (_device, width, height, left) => {
  const phone = await openPhone({ viewport: { width, height }, deviceScaleFactor: 1 })
  await signIn(phone, '13800000001')
  await tap(phone, '日程')
  await phone.getByLabel('新建日程').tap()
  await phone.locator('.van-action-sheet').getByText('山岚设计').tap()
  const dialog = phone.getByRole('dialog', { name: '新建' })
  await dialog.getByPlaceholder('标题').focus()
  await leave(phone, left)
  const save = dialog.getByText('保存', { exact: true })
  const bottom = async () => (await edges(save)).bottom
  await expect.poll(bottom).toBeLessThan(left)
  await leave(phone, height)
  await expect.poll(bottom).toBeGreaterThan(left)
})

/** As far as the words of `text` that begin at its left edge are wide. */
async function select(phone: Phone, text: Locator, width: number, hold = 0) {
  // waits until the page has come to rest
  await text.hover({ position: { x: 1, y: 8 } })
  const { x, y } = (await text.boundingBox())!
  await phone.mouse.down()
  await passTime(phone, hold)
  await phone.mouse.move(x + width, y + 8)
  await phone.mouse.up()
  return phone.evaluate(() => String(getSelection()))
}

test('a mouse selects words, enlarges pictures and finds a menu for the place it is at', async () => {
  const phone = await openPhone({ ...desk, hasTouch: false })
  await signIn(phone, '13800000001')
  await tap(phone, '秋季新品发布会')
  await tap(phone, '评论(3)')
  expect(await select(phone, front(phone).locator('.comment-text').first(), 45)).toBe('李晓明')

  const picture = front(phone).getByLabel('体验区示意.svg')
  await picture.click()
  await picture.click()
  const viewer = phone.getByRole('dialog', { name: '图片' })
  await viewer.waitFor()
  const width = async () => (await viewer.locator('.van-image').first().boundingBox())!.width
  const before = await width()
  await phone.mouse.move(500, 400)
  await phone.mouse.wheel(0, -400)
  await expect.poll(width).toBeGreaterThan(2 * before)
  await phone.mouse.dblclick(500, 400)
  await expect.poll(width).toBe(before)
  await phone.keyboard.press('ArrowRight')
  await viewer.getByText('2 / 2').waitFor()
  await phone.keyboard.press('Escape')
  await viewer.waitFor({ state: 'hidden' })

  await tap(phone, '对话')
  const said = front(phone).getByText('舞台灯光方案已更新，请大家今天内确认')
  // as long as a finger holds a message for its menu
  expect(await select(phone, said, 60, 600)).toBe('舞台灯光')

  await said.click({ button: 'right' })
  await phone.getByRole('menuitem', { name: '转发' }).waitFor()
  await phone.setViewportSize({ width: 600, height: 800 })
  await phone.getByRole('menu').waitFor({ state: 'detached' })
})
