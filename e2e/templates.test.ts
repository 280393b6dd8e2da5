import { expect, test } from 'vitest'
import { expectPage, front, openPhone, see, signIn, tap } from './harness'

test('a project is filled from a template of its workspace, after a look at what that is for', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await tap(phone, '2027 年度预算')
  await front(phone).getByLabel('菜单', { exact: true }).tap()
  await tap(phone, '应用模版')
  await expectPage(phone, 'DlgSelectTemplate')
  await see(phone, '已使用:7次')

  await tap(phone, '新品发布')
  await see(phone, '两百人以内')
  await tap(phone, '预览')
  await see(phone, '从选题到复盘的发布流程')
  await phone.goBack()
  await tap(phone, '返 回')
  await expectPage(phone, 'DlgSelectTemplate')

  const workspace = front(phone).locator('.templates-team')
  await workspace.tap()
  await tap(phone, '采购与供应')
  await see(phone, '暂无模版')
  await workspace.tap()
  await tap(phone, '山岚设计')

  const store = front(phone).locator('.qn-card', { hasText: '门店开业' })
  await store.getByText('应用', { exact: true }).tap()
  await see(phone, '确定要应用模版 门店开业 吗?')
  await tap(phone, '确定')
  await expectPage(phone, 'FrmEventDetail')
  await see(phone, '适用于 80 至 200 平方米的门店')
  expect(await front(phone).getByText('门店开业').count()).toBeGreaterThan(0)
})
