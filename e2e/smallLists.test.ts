import { expect, test } from 'vitest'
import { front, hear, openPhone, see, signIn, tap, type, type Phone } from './harness'

async function add(phone: Phone, kind: string) {
  await front(phone).getByLabel('添加内容').tap()
  await phone.locator('.tools').getByText(kind, { exact: true }).tap()
}

test('an event gets tags of its workspace, things that must hold, and meetings', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await tap(phone, '秋季新品发布会')
  await see(phone, '筹备分工')

  await add(phone, '标签')
  await tap(phone, '选择标签组')
  await tap(phone, '团队标签')
  await tap(phone, '阶段')
  await see(phone, '添加标签')
  await tap(phone, '确定')
  await front(phone).getByRole('checkbox', { name: '执行' }).tap()
  await tap(phone, '保存')
  await expect.poll(() => front(phone).getByText('保存', { exact: true }).count()).toBe(0)
  // and off again
  const stage = front(phone).getByRole('checkbox', { name: '执行' })
  await stage.tap()
  await tap(phone, '保存')
  await expect.poll(() => front(phone).getByText('保存', { exact: true }).count()).toBe(0)
  expect(await stage.getAttribute('aria-checked')).toBe('false')
  // another group is kept at once, however its page is left
  await tap(phone, '查看标签组')
  await see(phone, '添加标签')
  await tap(phone, '查看标签组')
  await tap(phone, '团队标签')
  await tap(phone, '优先级')
  await see(phone, '添加标签')
  await phone.goBack()
  await front(phone).getByRole('checkbox', { name: '紧急' }).waitFor()

  await add(phone, '要求')
  await front(phone).locator('.requirement-add').tap()
  await type(phone, '请输入...', '现场禁烟')
  await tap(phone, '确定')
  const rule = front(phone).getByRole('checkbox', { name: '现场禁烟' })
  await rule.tap()
  await expect.poll(() => rule.getAttribute('aria-checked')).toBe('true')
  // a tap on the line in use rewrites it
  await front(phone).getByText('现场禁烟', { exact: true }).tap()
  await type(phone, '请输入...', '现场禁烟、禁火')
  await tap(phone, '确定')
  await front(phone).getByRole('checkbox', { name: '现场禁烟、禁火' }).waitFor()

  await add(phone, '会议')
  await front(phone).locator('.meeting-tools').getByText('添加').tap()
  // it stands in the list before its page opens
  const isOpen = () => expect.poll(() => front(phone).locator('.event-title').innerText()).toBe('新会议')
  await isOpen()
  await phone.goBack()

  // what it leaves when it moves elsewhere goes alone
  const meeting = front(phone).locator('.meeting')
  await meeting.tap()
  await meeting.getByLabel('进入').tap()
  await isOpen()
  await front(phone).getByLabel('菜单').tap()
  await tap(phone, '移动事项')
  await front(phone).getByRole('button').getByText('城南门店翻新').tap()
  await phone.getByRole('radio', { name: '施工安排' }).tap()
  await tap(phone, '下一步')
  await phone.getByRole('switch', { name: '保留关联' }).tap()
  await tap(phone, '立即移动')
  await hear(phone, '操作成功')
  await phone.goBack()
  await tap(phone, '删除关联')
  await tap(phone, '确定')
  await expect.poll(() => meeting.count()).toBe(0)
})
