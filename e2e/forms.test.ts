import { expect, test } from 'vitest'
import {
  cutNetwork,
  expectPage,
  frame,
  front,
  hear,
  openEvent,
  openPhone,
  passTime,
  restoreNetwork,
  see,
  signIn,
  tap,
} from './harness'

test('a form is filled in by two people at once, and saved once the network is back', async () => {
  const phone = await openEvent('13800000001', '城南门店翻新')
  const form = frame(phone, '门店验收')
  // whoever only looked isn't asked
  await form.getByLabel('验收人').tap()
  await form.getByLabel('面积（平方米）').tap()
  await form.getByText('保存', { exact: true }).waitFor()
  await phone.goBack()
  await expectPage(phone, 'FrmHome')
  await tap(phone, '城南门店翻新')
  await form.getByLabel('面积（平方米）').fill('130')
  await phone.goBack()
  await see(phone, '内容还没有保存，确定放弃吗？')
  await tap(phone, '取消')
  // his other phone signs him out here
  await signIn(await openPhone(), '13800000001')
  await expectPage(phone, 'FrmLogin')
  await signIn(phone, '13800000001')
  await tap(phone, '城南门店翻新')
  await hear(phone, '已恢复未保存的内容')
  await expect.poll(() => form.getByLabel('面积（平方米）').inputValue()).toBe('130')

  const colleague = await openEvent('13800000002', '城南门店翻新')
  const seen = frame(colleague, '门店验收')
  await seen.getByLabel('验收人').fill('李晓明')
  await seen.getByRole('checkbox', { name: '墙面' }).tap()
  await seen.getByText('保存', { exact: true }).tap()
  await expect.poll(() => seen.getByText('保存', { exact: true }).count()).toBe(0)

  await form.getByRole('checkbox', { name: '门锁' }).tap()
  await cutNetwork(phone.context())
  await Promise.all([phone.waitForEvent('requestfailed'), form.getByText('保存', { exact: true }).tap()])
  await restoreNetwork(phone.context())
  await expect.poll(() => form.getByText('保存', { exact: true }).count()).toBe(0)
  await expect.poll(() => form.getByLabel('验收人').inputValue()).toBe('李晓明')

  // his page still shows the old one
  await seen.getByLabel('面积（平方米）').fill('140')
  await seen.getByLabel('验收人').tap()
  await seen.getByText('保存', { exact: true }).tap()
  await hear(colleague, '面积（平方米）已被他人改为“130”')
  // as long as it takes to read that
  await passTime(colleague, 1000)
  await seen.getByText('保存', { exact: true }).tap()
  await expect.poll(() => seen.getByText('保存', { exact: true }).count()).toBe(0)
  await expect.poll(() => seen.locator('[aria-checked=true]').allInnerTexts()).toEqual(['墙面', '灯具', '门锁'])
})

test('an administrator gives a template a form, and adds a field to it', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await tap(phone, '我的')
  await tap(phone, '山岚设计')
  await tap(phone, '模版')
  await front(phone).locator('.qn-card', { hasText: '新品发布' }).getByText('编辑', { exact: true }).tap()
  await expectPage(phone, 'FrmEventDetail')
  await front(phone).getByLabel('添加内容').tap()
  await phone.locator('.tools').getByText('表单', { exact: true }).tap()
  await tap(phone, '选择表单')
  await tap(phone, '门店验收')
  await expectPage(phone, 'FrmEventDetail')
  await see(phone, '待整改')

  await frame(phone, '待整改').getByLabel('内容菜单').tap()
  await tap(phone, '编辑表单')
  await tap(phone, '添加数据项')
  await phone.locator('input:focus').fill('复验人')
  await tap(phone, '确定')
  await front(phone).getByLabel('编辑', { exact: true }).tap()
  await front(phone).getByLabel('修改复验人').tap()
  await phone.locator('input:focus').fill('复查人')
  await tap(phone, '确定')
  await see(phone, '复查人')
  await phone.goBack()
  await expectPage(phone, 'FrmEventDetail')
  await frame(phone, '待整改').getByLabel('复查人').fill('周敏')
})

test('what was filled in many times is a table, and the web page of the form takes, corrects and deletes rows', async () => {
  const phone = await openEvent('13800000001', '老客户回访计划')
  await frame(phone, '客户回访').getByText('培训, 上门').tap()
  await tap(phone, '查看详情')
  await expectPage(phone, 'FrmWebView')
  const page = front(phone).frameLocator('iframe')
  await page.getByText('拾光民宿').waitFor()
  await page.getByLabel('客户').fill('云上茶馆')
  await page.getByLabel('满意度').selectOption('一般')
  await page.getByLabel('报价').check()
  await page.getByText('添加', { exact: true }).tap()
  const row = (name: string) => page.getByRole('row', { name })
  await row('云上茶馆').getByText('修改').tap()
  // the page before has the same fields
  await page.getByText('保存', { exact: true }).waitFor()
  await page.getByLabel('客户').fill('云上茶室')
  await page.getByText('保存', { exact: true }).tap()
  await row('云上茶室').waitFor()
  await row('北岸咖啡').getByText('修改').tap()
  await page.getByText('删除', { exact: true }).tap()
  await page.getByText('确定要删除这一行吗？').waitFor()
  await page.getByText('删除', { exact: true }).tap()
  await expect.poll(() => page.getByRole('row').count()).toBe(4)
  await phone.goBack()
  await expectPage(phone, 'FrmEventDetail')
  await frame(phone, '客户回访').getByText('云上茶室').waitFor()
  expect(await frame(phone, '客户回访').getByText('北岸咖啡').count()).toBe(0)
})
