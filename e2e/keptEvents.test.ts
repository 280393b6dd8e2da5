import { expect, test } from 'vitest'
import { expectPage, front, openPhone, see, signIn, tap, type Phone } from './harness'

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
  await front(phone).getByText('年度供应商评审').waitFor()
  await phone.goBack()
  await tap(phone, '关注')
  await see(phone, '暂无数据')
  expect(await front(phone).getByText('年度供应商评审').count()).toBe(0)
})
