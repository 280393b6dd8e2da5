import { rm } from 'node:fs/promises'
import { afterAll, expect, test } from 'vitest'
import { personId } from '../server/demo/people'
import { buildWithTestPages } from './frame/build'
import { app, expectPage, front, hear, openPhone, records, see, signIn, tap, type, type Phone } from './harness'

app.dist = await buildWithTestPages()
afterAll(() => rm(app.dist, { recursive: true, force: true }))

const PROJECT = '秋季新品发布会'
const openTestPage = async (phone: Phone) => {
  await phone.evaluate('openTestPage()')
  await see(phone, '城南门店翻新')
}
const answers = (phone: Phone) => front(phone).locator('.answers').innerText()
const inBar = (phone: Phone, label: string) => front(phone).getByLabel(label)
const sheet = (phone: Phone) => phone.locator('.van-action-sheet__item:visible').allInnerTexts()

async function openMenu(phone: Phone, offered: string, missing: string) {
  // the one before may still be closing
  await expect.poll(() => sheet(phone)).toEqual([])
  // a second tap right after the first is dropped on purpose
  const open = async () => {
    if (!(await sheet(phone)).length) await inBar(phone, '菜单').tap()
    return sheet(phone)
  }
  await expect.poll(open, { interval: 1000 }).toContain(offered)
  expect(await sheet(phone)).not.toContain(missing)
}

test("a project's views, its menu, and what the user may do there", async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000002')
  await openTestPage(phone)
  await tap(phone, PROJECT)
  await see(phone, '进行中')

  await inBar(phone, '图标').tap()
  await hear(phone, '创建人才能设置图标')
  await inBar(phone, '有新内容').waitFor()
  await tap(phone, '动态')
  await see(phone, '周敏修改了内容')
  await tap(phone, '内容')
  await see(phone, '进行中')
  expect(await inBar(phone, '有新内容').count()).toBe(0)

  await openMenu(phone, '完成', '公开整个项目')
  expect((await sheet(phone)).at(-1)).toBe('更多')
  await tap(phone, '分享')
  await expect.poll(async () => (await sheet(phone))[0]).toBe('发送消息')
  // only its owner opens a project to everybody
  expect(await sheet(phone)).not.toContain('公开整个项目')
  await tap(phone, '取消')

  await phone.route(/event\.finish/, async route => {
    await see(phone, '执行中...')
    await route.continue()
  })
  await openMenu(phone, '完成', '重新打开')
  await tap(phone, '完成')
  await see(phone, '已完成')

  await openMenu(phone, '重新打开', '完成')
  records().run('UPDATE eventMembers SET executor = 0 WHERE user = ?', personId('李晓明'))
  await tap(phone, '重新打开')
  await hear(phone, '没有权限修改此事项')
  await openMenu(phone, '更多', '重新打开')
  await tap(phone, '取消')

  await inBar(phone, '返回').tap()
  await expectPage(phone, 'FrmOpener')
  expect(await answers(phone)).toBe('objectChanged')
})

const openWide = async () => {
  const phone = await openPhone({ viewport: { width: 1280, height: 800 }, deviceScaleFactor: 1, isMobile: false })
  await signIn(phone, '13800000001')
  await openTestPage(phone)
  return phone
}

test('in a wide window a dialog stands in a frame and answers like a page', async () => {
  const phone = await openWide()
  const frame = phone.getByRole('dialog', { name: '选择群成员' })
  const choose = async (...names: string[]) => {
    await tap(phone, '选择')
    for (const name of names) await tap(phone, name)
  }

  await choose('李晓明', '王雨桐')
  expect(await frame.boundingBox()).toMatchObject({ x: 240, y: 150, width: 800, height: 500 })
  await phone.goBack()
  await see(phone, '放弃选择？')
  await tap(phone, '取消')
  await frame.getByText('确定').tap()
  await expect.poll(() => frame.count()).toBe(0)
  expect(await answers(phone)).toBe('李晓明、王雨桐')

  await choose()
  await see(phone, '陈思远')
  await phone.goBack()
  await expect.poll(() => frame.count()).toBe(0)
  await expectPage(phone, 'FrmOpener')
  expect(await answers(phone)).toBe('李晓明、王雨桐 cancel')
})

test('in a wide window a menu opens where the user tapped', async () => {
  const phone = await openWide()
  const place = front(phone).getByText('点这里')
  // waits until the list above it stands
  await see(phone, '品牌字体与图标规范')
  await place.tap({ position: { x: 300, y: 10 } })
  const { x, y } = (await place.boundingBox())!
  expect(await phone.getByRole('menu').boundingBox()).toMatchObject({ x: x + 300, y: y + 10 })
  await tap(phone, '复制')
  expect(await answers(phone)).toBe('复制')
})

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
  expect(await typed()).toBe('动线图')
  await rename('一个长得放不下的名字一个长得放不下的名字')
  await phone.goBack()
  await expectAnswers('close')
  await rename('门票')
  await phone.keyboard.press('Escape')
  await expectAnswers('close')

  await rename('第一行', '改内容')
  await phone.keyboard.press('Shift+Enter')
  await phone.keyboard.type('第二行')
  await phone.keyboard.press('Enter')
  await expectAnswers('确定 第一行 第二行 confirm')

  await tap(phone, '选时间')
  await tap(phone, '确定')
  await expectAnswers('选定{"date":"2026-11-18","time":545} 关闭')
  await tap(phone, '选时间')
  await tap(phone, '21')
  await tap(phone, '10时')
  await tap(phone, '确定')
  await expectAnswers('选定{"date":"2026-11-21","time":605} 关闭')
  await tap(phone, '选时间')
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

test('without a token nothing can be confirmed', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000002')
  await phone.evaluate("navigateTo('/pages/apps/auth/pages/FrmScanLogin')")
  await tap(phone, '登录')
  await hear(phone, '扫码出错，请稍后重试')
  await expectPage(phone, 'FrmScanLogin')
})
