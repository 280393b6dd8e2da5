import { expect, test } from 'vitest'
import { expectPage, front, openPhone, see, signIn, tap, type } from './harness'

test("a project's files are found and lead to where they lie, and their maker sees what space they take", async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await tap(phone, '秋季新品发布会')
  await see(phone, '筹备分工')
  await front(phone).getByLabel('菜单', { exact: true }).tap()
  await tap(phone, '查看')
  await tap(phone, '项目附件')
  await expectPage(phone, 'FrmAttachment')
  await front(phone).getByLabel('菜单', { exact: true }).tap()
  await see(phone, '移动事项')
  await tap(phone, '取消')
  await see(phone, '主视觉.svg')
  const asked = phone.waitForRequest(/getAttachments4App/)
  await front(phone).getByLabel('刷新').tap()
  await asked
  await tap(phone, '主视觉.svg')
  await phone.getByText('3 / 4').waitFor()
  await phone.goBack()
  await type(phone, '输入关键字查找附件', '体验台 ')
  await expect.poll(() => front(phone).locator('.project-file b').allInnerTexts()).toEqual(['体验台尺寸.svg'])
  await tap(phone, '位于：产品体验区搭建')
  await expectPage(phone, 'FrmEventDetail')
  for (const page of ['FrmAttachment', 'FrmEventDetail', 'FrmHome']) {
    await phone.goBack()
    await expectPage(phone, page)
  }

  await tap(phone, '我的')
  await tap(phone, '设置')
  await tap(phone, '空间管理')
  await tap(phone, '秋季新品发布会')
  await expectPage(phone, 'FrmEventDetail')
})
