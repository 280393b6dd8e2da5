import { expect, test } from 'vitest'
import {
  askForCode,
  cutNetwork,
  expectPage,
  front,
  hear,
  holdBack,
  openPhone,
  passTime,
  records,
  restoreNetwork,
  see,
  sentCode,
  signIn,
  tap,
  type,
  type Phone,
} from './harness'

/** The titles in the order of the list. */
const expectProjects = (phone: Phone, titles: string[]) =>
  expect.poll(() => front(phone).locator('.project-title:visible > span:first-child').allInnerTexts()).toEqual(titles)

async function search(phone: Phone, text: string) {
  const field = phone.locator('[data-page=FrmSearch]').getByPlaceholder('关键字')
  await field.fill(text)
  await field.press('Enter')
}

const mine = ['秋季新品发布会', '客户服务手册 2.0', '2027 年度预算']
const all = [
  '秋季新品发布会',
  '城南门店翻新',
  '采购申请：展台射灯 12 套',
  '客户服务手册 2.0',
  '年度供应商评审',
  '官网与小程序改版',
  '仓库盘点与条码更换',
  '校园招聘：设计与工程岗位',
  '2027 年度预算',
  '老客户回访计划',
]

test('a back press over the home page closes what lies there, a sheet or a popup, and not the app', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  const sheet = phone.getByText('请选择归属')
  /** A second tap right after the first is dropped on purpose, and one that comes late finds the sheet in its way. */
  const add = () =>
    expect
      .poll(async () => {
        if (!(await sheet.isVisible()))
          await phone
            .getByLabel('新建项目')
            .tap({ timeout: 1000 })
            .catch(() => undefined)
        return sheet.isVisible()
      })
      .toBe(true)
  const isGone = (text: string) => phone.getByText(text, { exact: true }).waitFor({ state: 'hidden' })

  await add()
  await phone.goBack()
  await isGone('请选择归属')

  await add()
  await tap(phone, '山岚设计')
  await type(phone, '标题', '不要了')
  // it is saved, and nobody hears of that
  await phone.route(/saveContent/, async route => {
    await route.fetch()
    await route.abort()
  })
  await tap(phone, '保存')
  await hear(phone, '请稍后再试')
  await phone.unrouteAll()
  await phone.goBack()
  await tap(phone, '放弃')
  await expectPage(phone, 'FrmHome')
  await expectProjects(phone, all)
  expect(await phone.evaluate(() => (history.state as { depth: number }).depth)).toBe(0)
})

test('a user finds his projects, searches, makes a new one and still sees it without the server', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await expectProjects(phone, all)
  await tap(phone, '加载更多')
  await expectProjects(phone, [...all, '办公室绿植与会议室改造', '品牌字体与图标规范'])
  await tap(phone, '我创建')
  await expectProjects(phone, mine)

  await tap(phone, '待办')
  await tap(phone, '请两位新同事试读')
  await front(phone).getByRole('checkbox', { name: '完成' }).tap()
  await tap(phone, '确定')
  await front(phone).getByRole('checkbox', { name: '完成', checked: true }).waitFor()
  await phone.goBack()
  await expect.poll(() => front(phone).getByText('请两位新同事试读').count()).toBe(0)
  await tap(phone, '项目')

  await phone.getByPlaceholder('关键字').tap()
  await expectPage(phone, 'FrmSearch')
  await search(phone, '插图')
  await tap(phone, '版式与插图')
  await front(phone).locator('.event-title h2 button').tap()
  await type(phone, '请输入标题', '插图与索引')
  await tap(phone, '确定')
  await phone.goBack()
  await expectPage(phone, 'FrmSearch')
  await see(phone, '插图与索引')
  await search(phone, '')
  await see(phone, '请两位新同事试读')
  await phone.goBack()

  await phone.getByLabel('新建项目').tap()
  await see(phone, '请选择归属')
  await tap(phone, '山岚设计')
  await type(phone, '标题', '新展厅搭建')
  await tap(phone, '保存')
  await expectPage(phone, 'FrmEventDetail')
  await see(phone, '新展厅搭建')
  await phone.goBack()
  const [topped, ...others] = mine
  await expectProjects(phone, [topped!, '新展厅搭建', ...others])

  await tap(phone, others[0]!)
  await phone.getByLabel('菜单').locator('visible=true').tap()
  await tap(phone, '完成')
  await see(phone, '已完成')
  await phone.goBack()
  await expectProjects(phone, [topped!, '新展厅搭建', others[1]!])

  await cutNetwork(phone.context())
  await phone.reload()
  await expectPage(phone, 'FrmHome')
  await see(phone, '重试')
  await tap(phone, '项目')
  await see(phone, '新展厅搭建')
  await tap(phone, '加载更多')
  await hear(phone, '请稍后再试')
  await see(phone, '新展厅搭建')
  // the list asks again by itself
  await restoreNetwork(phone.context())
  await expectProjects(phone, ['秋季新品发布会', '城南门店翻新', '新展厅搭建', all[2]!, ...all.slice(4)])

  // a colleague gives one another name while the home page stays open
  records().run("UPDATE events SET title = '新展厅开幕' WHERE title = '新展厅搭建'")
  await tap(phone, '待办')
  await tap(phone, '项目')
  await see(phone, '新展厅开幕')
  // and the next one while its list is in sight
  records().run("UPDATE events SET title = '新展厅试营业' WHERE title = '新展厅开幕'")
  await tap(phone, '项目')
  await see(phone, '新展厅试营业')
})

test('the overview tells of the day, and leads to each part of it', async () => {
  records().run(`UPDATE events SET repeatRule = '{"unit":1}' WHERE title = '提交报销'`)
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await tap(phone, '我的')
  await tap(phone, '概览')
  await see(phone, '从模版开始，几分钟建好一个项目')
  await see(phone, '我的关注')

  const notice = '请处理：采购申请：展台射灯 12 套'
  const list = /receivals-notice(\?|$)/
  const showList = await holdBack(phone, list)
  await tap(phone, notice)
  await expectPage(phone, 'DlgMessageNoticeList')
  const markRead = await holdBack(phone, /message\.done/)
  const listed = phone.waitForResponse(list)
  // the page below still shows the same words while it leaves
  await front(phone).getByText(notice, { exact: true }).tap()
  // what was asked before the tap doesn't undo it
  showList()
  await (await listed).finished()
  await passTime(phone, 100)
  markRead()
  const unread = front(phone).locator('.notice', { hasText: notice }).getByLabel('未读')
  await unread.waitFor({ state: 'hidden' })
  await phone.goBack()
  await expectPage(phone, 'FrmOverview')
  await front(phone).getByText(notice).waitFor({ state: 'hidden' })

  // what repeats opens as it stands today
  await tap(phone, '提交报销')
  await expectPage(phone, 'FrmEventDetail')
  expect(records().all("SELECT 1 FROM events WHERE title = '提交报销'")).toHaveLength(2)
  await phone.goBack()
  await tap(phone, '城南门店翻新')
  await expectPage(phone, 'FrmEventDetail')
})

test('who was signed out by the server finds the login page at the next tap', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000006')
  // the lists are loaded, so the tap is the first to ask again
  await phone.waitForLoadState('networkidle')
  records().run('DELETE FROM sessions')
  // what the page still had to ask may be there before the tap
  const leave = async () => {
    await phone
      .getByText('我参与', { exact: true })
      .tap({ timeout: 1000 })
      .catch(() => undefined)
    return front(phone).getAttribute('data-page')
  }
  await expect.poll(leave).toBe('FrmLogin')
  await hear(phone, '登录已失效，请重新登录')
})

test('an app that was started without a surface loads no lists', async () => {
  const phone = await openPhone()
  await phone.goto(`${phone.url().split('#')[0]}?mode=hide`)
  await askForCode(phone, '13800000001')
  await type(phone, '请输入验证码', await sentCode('13800000001'))
  await tap(phone, '提交验证码')
  await expectPage(phone, 'FrmHome')
  await see(phone, '正在加载...')
  expect(await phone.getByText('日程').count()).toBe(0)
})
