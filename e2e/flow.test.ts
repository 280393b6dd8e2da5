import { expect, test } from 'vitest'
import { queryActiveStep } from '../src/model/flows'
import {
  cutNetwork,
  expectPage,
  front,
  hear,
  openPhone,
  pauseBetweenTaps,
  records,
  restoreNetwork,
  see,
  signIn,
  storedCopies,
  tap,
  type,
  type Phone,
} from './harness'

/** The list of projects names the application too, until the to-dos have taken its place. */
async function openTodos(phone: Phone) {
  await tap(phone, '待办')
  await see(phone, '以后')
}

const button = (phone: Phone, name: string) => front(phone).getByRole('button', { name, exact: true })

test('an application that was opened without the server can be answered once it is back', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await openTodos(phone)
  await tap(phone, '采购申请：展台射灯 12 套')
  await button(phone, '同意').waitFor()
  await expect.poll(() => storedCopies(phone)).toContain('"serialNo":"')
  await phone.goBack()
  await cutNetwork(phone.context())
  await tap(phone, '采购申请：展台射灯 12 套')
  await see(phone, '流水号:')
  expect(await button(phone, '同意').count()).toBe(0)
  await restoreNetwork(phone.context())
  await button(phone, '同意').waitFor()
})

test('an approver finds what waits for him, and agrees with a word about it', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  // the steps alone can't be had at first, and nothing says when the line is better
  let lost = 0
  await phone.route(new RegExp(queryActiveStep), route => (++lost < 4 ? route.abort() : route.continue()))
  await openTodos(phone)
  await tap(phone, '采购申请：展台射灯 12 套')
  await see(phone, '流水号:')
  await button(phone, '同意').tap()
  expect(lost).toBeGreaterThan(3)
  await tap(phone, '取消')
  await pauseBetweenTaps(phone)
  await button(phone, '同意').tap()
  await type(phone, '意见', '请尽快下单')
  await tap(phone, '确定')
  await see(phone, '已完成')
  await expect.poll(() => button(phone, '同意').count()).toBe(0)
  await tap(phone, '评论(3)')
  await see(phone, '同意：请尽快下单')
})

test('leave is asked for step by step, and only once its days are set', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000003')
  await tap(phone, '我的')
  await tap(phone, '山岚设计')
  await tap(phone, '考勤')
  await front(phone).getByText('请假', { exact: true }).dblclick()
  await expectPage(phone, 'FrmEventDetail')
  await see(phone, '日程自动同步')
  // folded or not
  await front(phone).locator('.content-title', { hasText: '请假时间' }).tap()
  await front(phone).locator('.content-title', { hasText: '请假时间' }).tap()
  await expect.poll(() => front(phone).getByText('日程自动同步').isVisible()).toBe(false)
  await button(phone, '提交').tap()
  await hear(phone, '请设定请假时间')
  await see(phone, '日程自动同步')
  // whoever gives up needn't complete anything
  await pauseBetweenTaps(phone)
  await button(phone, '关闭').tap()
  await phone.getByPlaceholder('意见').waitFor()
  await tap(phone, '取消')
  await tap(phone, '开始')
  await tap(phone, '确定')
  await expect.poll(() => front(phone).locator('.when-end strong').first().innerText()).toMatch(/\d/)
  expect(await front(phone).getByText('重复与提醒').count()).toBe(0)
  await pauseBetweenTaps(phone)
  await button(phone, '提交').tap()
  await tap(phone, '确定')
  await expect.poll(() => button(phone, '提交').count()).toBe(0)
  await expect.poll(() => front(phone).locator('.flow-box').innerText()).toMatch(/待处理:\s*李晓明/)

  const asked = records().all(
    "SELECT 1 FROM flowSteps JOIN events ON idCode = event WHERE title = '请假申请' AND position = 0",
  )
  expect(asked).toHaveLength(1)

  const approver = await openPhone()
  await signIn(approver, '13800000002')
  await openTodos(approver)
  await tap(approver, '请假申请')
  await button(approver, '退回').waitFor()
})
