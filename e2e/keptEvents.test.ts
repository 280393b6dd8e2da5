import { expect, test } from 'vitest'
import {
  expectPage,
  front,
  hear,
  openPhone,
  restoreNetwork,
  see,
  signIn,
  slowNetwork,
  tap,
  type,
  type Phone,
} from './harness'

async function choose(phone: Phone, ...entries: string[]) {
  await front(phone).getByLabel('菜单').tap()
  for (const entry of entries) await tap(phone, entry)
}

test('a user follows an event under a name of his own, and no longer when that is gone', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000003')
  await tap(phone, '年度供应商评审')
  await expectPage(phone, 'FrmEventDetail')
  await choose(phone, '置顶', '添加分类')
  await phone.locator('.van-dialog input').fill('供应商')
  await tap(phone, '确定')
  await phone.getByRole('checkbox', { name: '供应商' }).tap()
  await tap(phone, '保存')
  await phone.locator('.aux-tags').waitFor({ state: 'hidden' })
  await phone.goBack()
  await front(phone).locator('.project-row', { hasText: '年度供应商评审' }).getByText('⭐').waitFor()

  await tap(phone, '我的')
  await tap(phone, '关注')
  await front(phone).getByText('供应商', { exact: true }).tap()
  await expectPage(phone, 'FrmEventDetail')
  await choose(phone, '置顶', '取消置顶')
  await phone.locator('.aux-tags').waitFor({ state: 'hidden' })
  await phone.goBack()
  await see(phone, '暂无数据')
  expect(await front(phone).getByText('年度供应商评审').count()).toBe(0)
})

test('a note is written, reads like an event, and becomes a project', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await tap(phone, '我的')
  await tap(phone, '笔记')
  await front(phone).getByLabel('新建笔记').tap()
  await tap(phone, '山岚设计')
  await tap(phone, '保存')
  await hear(phone, '请输入标题或内容')
  await phone.getByText('请输入标题或内容').waitFor({ state: 'hidden' })
  await front(phone).locator('.ql-editor').fill('周五前回电')
  await tap(phone, '保存')
  const cards = front(phone).locator('.event-card')
  await expect.poll(() => cards.first().innerText()).toContain('周五前回电')
  expect(await cards.first().innerText()).not.toContain('（空）')

  // what is written on its page stands in the list, and isn't typed again there
  await cards.first().locator('header').tap()
  await tap(phone, '详情')
  await expectPage(phone, 'FrmEventDetail')
  await front(phone).getByText('周五前回电').tap()
  await expectPage(phone, 'DlgEventCardEditor')
  await type(phone, '标题', '门店灯光改造')
  await front(phone).locator('.ql-editor').fill('周五前回电给王工')
  await tap(phone, '保存')
  await expectPage(phone, 'FrmEventDetail')
  await phone.goBack()
  const note = front(phone).locator('.event-card', { hasText: '门店灯光改造' })
  await slowNetwork(phone.context(), 1500)
  await note.getByLabel('编辑').tap()
  await expectPage(phone, 'DlgEventCardEditor')
  await expect.poll(() => front(phone).locator('.ql-editor').innerText()).toBe('周五前回电给王工')
  await restoreNetwork(phone.context())
  await phone.goBack()
  await expect.poll(() => note.innerText()).toContain('周五前回电给王工')
  await note.getByLabel('卡片菜单').tap()
  await tap(phone, '转为项目')
  await tap(phone, '山岚设计')
  await expectPage(phone, 'FrmEventDetail')
  await phone.goBack()
  await see(phone, '下次例会要问的')
  await expect.poll(() => note.count()).toBe(0)
  await phone.goBack()
  await tap(phone, '首页')
  await see(phone, '门店灯光改造')
})

test('the events of a project are found by their tags, and open from their cards', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await tap(phone, '官网与小程序改版')
  await choose(phone, '查看', '全部事项')
  await expectPage(phone, 'FrmEventList')
  await see(phone, '林可欣 等5人')
  const titles = () => front(phone).locator('.event-card h3').allInnerTexts()
  await tap(phone, '分类标签')
  await phone.getByRole('checkbox', { name: '策划' }).tap()
  await tap(phone, '提交')
  await see(phone, '暂无数据')
  await tap(phone, '未完成')
  await tap(phone, '全部')
  await expect.poll(titles).toEqual(['首页与案例页线框图'])
  await front(phone).locator('.event-card header').tap()
  await tap(phone, '详情')
  await expectPage(phone, 'FrmEventDetail')
  await see(phone, '首页与案例页线框图')
})
