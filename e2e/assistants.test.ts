import { expect, test } from 'vitest'
import { botLine } from '../server/features/aiBot'
import { expectPage, front, openPhone, see, signIn, tap, type, type Phone } from './harness'

const EVENT = '秋季新品发布会'
async function openEvent(phone: Phone) {
  await tap(phone, EVENT)
  await see(phone, '现场彩排')
}
const useTool = async (phone: Phone, name: string) => {
  await front(phone).getByLabel('AI', { exact: true }).tap()
  await phone.locator('.tools').getByText(name).tap()
}

test('an assistant answers while one watches, asks back, and knows the talk the next time', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await openEvent(phone)
  await useTool(phone, '问助手')
  await see(phone, '您好，我是智能助手')
  await tap(phone, '现在进展怎么样？')
  await front(phone).locator('.cursor').waitFor()
  await tap(phone, '停止')
  await see(phone, '已停止回答')

  botLine.trouble = 'broken'
  await front(phone).getByLabel('重新回答').tap()
  await see(phone, '回答中断了')
  await front(phone).getByLabel('重新回答').tap()
  await see(phone, '共有 6 项任务')
  await expect.poll(() => front(phone).locator('.ai-message').count()).toBe(2)

  await tap(phone, '帮我安排先做哪一项')
  await see(phone, '等待回复')
  await tap(phone, '媒体与嘉宾名单')
  await see(phone, '还没有完成')

  await phone.goBack()
  await useTool(phone, '问助手')
  await see(phone, '共有 6 项任务')
  await type(phone, '请输入要发给智能助手的内容', '还有哪些任务没完成？')
  await tap(phone, '发送')
  await front(phone).locator('.ai-objects').getByText('产品体验区搭建').tap()
  await expectPage(phone, 'FrmEventDetail')
  await see(phone, '六个体验台')
})
