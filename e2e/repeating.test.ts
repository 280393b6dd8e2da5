/*
 * Follows one daily task from its creation until the whole series is deleted, checking which days
 * the list shows and that the chat stays the same. The page does nearly all of it; the database is
 * asked only for the task's id, which is needed to add a member on the server. Each step builds on
 * the state the one before has left.
 */
import { expect, test } from 'vitest'
import { personId } from '../server/demo/people'
import { setMember } from '../server/features/events/write'
import { expectPage, frame, front, openEvent, records, see, tap, team, type, type Phone } from './harness'

const [title, list] = ['浇花', '施工安排'] as const
const lines = (phone: Phone) => frame(phone, list).getByRole('checkbox', { name: title })
/** Whether each day in the list is done. */
const expectDays = (phone: Phone, ...done: boolean[]) =>
  expect
    .poll(async () => Promise.all((await lines(phone).all()).map(line => line.getAttribute('aria-checked'))))
    .toEqual(done.map(String))

async function openLast(phone: Phone) {
  await tap(phone, title)
  await tap(phone, '详情')
  await front(phone).locator('.event-title', { hasText: title }).waitFor()
}

test('of a daily task the next day stands there when one is done or deleted, and all talk in one room', async () => {
  const phone = await openEvent('13800000002', '城南门店翻新')
  await front(phone).getByText(list).first().tap()
  await tap(phone, '添加')
  await type(phone, '请输入...', title)
  await phone.goBack()
  await openLast(phone)
  const { idCode } = records().get<{ idCode: string }>('SELECT idCode FROM events WHERE title = ?', title)!
  // The second person joins through the server's own function, which spares the walk the pages for
  // it.
  setMember(team(), idCode, personId('赵一帆'), { executor: 1 })
  await front(phone).getByLabel('添加内容').tap()
  await phone.locator('.tools').getByText('日程', { exact: true }).tap()
  await tap(phone, '开始')
  await tap(phone, '确定')
  await tap(phone, '重复与提醒')
  await tap(phone, '重复')
  await tap(phone, '每几天')
  // The number of days was left as it stood, and the page then shows the task as daily.
  await tap(phone, '保存')
  await expectPage(phone, 'FrmEventDetail')
  await see(phone, '每天')

  await phone.goBack()
  const remove = async () => {
    await tap(phone, title)
    await phone.getByLabel('更多操作').tap()
    await tap(phone, '删除')
    await tap(phone, '确定')
  }
  await remove()
  // One open line is left: the deleted day is gone and the next has taken its place.
  await expectDays(phone, false)

  await openLast(phone)
  await tap(phone, '对话')
  await front(phone).locator('textarea').fill('水壶在厨房')
  await tap(phone, '发送')
  await phone.goBack()
  await front(phone).locator('.event-title').getByLabel('完成').tap()
  await tap(phone, '确定')
  await see(phone, '已完成')
  await phone.goBack()
  // A finished day stays in the list, unlike a deleted one, and the next open day comes after it.
  await expectDays(phone, true, false)
  await openLast(phone)
  await tap(phone, '对话')
  // Written before the day was finished, the message must still be in the room afterwards.
  await see(phone, '水壶在厨房')
  await phone.goBack()

  await front(phone).getByLabel('菜单').tap()
  await tap(phone, '更多')
  await tap(phone, '删除全部重复日程')
  await tap(phone, '确定')
  // Deleting the series removes the open day and keeps the finished one, whose chat must survive
  // too.
  await expectDays(phone, true)
  await openLast(phone)
  await tap(phone, '对话')
  await see(phone, '水壶在厨房')
})
