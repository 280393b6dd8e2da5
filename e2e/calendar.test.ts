import { expect, test } from 'vitest'
import { cutNetwork, expectPage, front, openPhone, records, restoreNetwork, see, signIn, tap, type } from './harness'

const visit = '城南门店现场走查'

test('the home tab opens on today’s dates; another day, the month and a new date are a tap away', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await tap(phone, '日程')
  await see(phone, visit)
  await see(phone, '14:00 - 15:30')
  await phone.getByLabel('上一周').dispatchEvent('click')
  await expect.poll(() => front(phone).getByText(visit).count()).toBe(0)

  await phone.locator('.days-toggle').tap()
  await see(phone, visit)
  await expect.poll(() => phone.locator('.calendar-day').count()).toBeGreaterThanOrEqual(28)
  await phone.locator('.days-toggle').tap()

  await phone.getByLabel('新建日程').tap()
  await tap(phone, '山岚设计')
  await type(phone, '请输入标题', '给客户回电')
  await tap(phone, '确定')
  await expectPage(phone, 'FrmEventDetail')
  await see(phone, '周敏 修改于')
  await phone.goBack()
  await see(phone, '给客户回电')
})

test('the list is that of the chosen day: when the server is gone, and when a new day begins', async () => {
  const phone = await openPhone()
  await phone.clock.install()
  await phone.reload()
  await signIn(phone, '13800000001')
  await tap(phone, '日程')
  await see(phone, visit)
  await cutNetwork(phone.context())
  const other = phone.locator('.calendar-day[aria-pressed=false]:visible')
  await other.first().tap()
  await see(phone, '重试')
  expect(await phone.getByText(visit).count()).toBe(0)
  await restoreNetwork(phone.context())

  await phone.locator('.calendar-today:visible').tap()
  await see(phone, visit)
  await phone.clock.fastForward('24:00:00')
  await see(phone, '部门聚餐')
  expect(await phone.getByText(visit).count()).toBe(0)
})

test('a date’s own page saves and deletes as the server allows', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000002')
  await tap(phone, '城南门店翻新')
  const openDate = async (title: string) => {
    await front(phone).getByLabel('菜单').tap()
    await tap(phone, '更多')
    await tap(phone, '近期日程')
    await expectPage(phone, 'DlgCalendarList')
    await front(phone).getByText(title).first().tap()
    await expectPage(phone, 'FrmScheduleDetail')
  }
  await openDate(visit)
  const field = front(phone).getByPlaceholder('请输入内容')
  await expect.poll(() => field.inputValue()).toBe(visit)

  await field.fill('')
  await tap(phone, '保存')
  await see(phone, '请输入日程内容')
  await field.fill('城南门店验收')
  await front(phone).getByLabel('结束时间').tap()
  await phone.locator('.van-picker-column__item').filter({ hasText: '16时' }).tap()
  await tap(phone, '确定')
  await expect.poll(() => front(phone).getByLabel('结束时间').innerText()).toBe('16:30')
  await tap(phone, '保存')
  await see(phone, '已保存')
  await phone.goBack()
  await see(phone, '城南门店验收')

  await front(phone).getByText('城南门店验收').first().tap()
  const remove = async () => {
    await tap(phone, '删除')
    await see(phone, '您确认要删除吗？')
    await tap(phone, '确定')
  }
  await see(phone, '删除')
  await cutNetwork(phone.context())
  await remove()
  await see(phone, '请稍后再试')
  await expectPage(phone, 'FrmScheduleDetail')
  await restoreNetwork(phone.context())
  await remove()
  await expectPage(phone, 'DlgCalendarList')
  await expect.poll(() => front(phone).getByText('城南门店验收').count()).toBe(0)
  expect(records().get('SELECT 1 FROM events WHERE title = ?', '城南门店验收')).toBeUndefined()
})

test('a reminder is set where the browser allows it', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await tap(phone, '日程')
  const row = phone.locator('.schedule', { hasText: '设计组站会' })
  const remind = async () => {
    await row.getByRole('button').last().tap()
    await tap(phone, '提前15分钟')
  }
  await remind()
  await see(phone, '设置提醒出错，可能是权限被拒绝')
  await phone.context().grantPermissions(['notifications'])
  await remind()
  await see(phone, '设置提醒成功')
  await see(phone, '10:45')
  await row.getByRole('button').last().tap()
  await tap(phone, '取消提醒')
  await expect.poll(() => row.getByText('设置提醒').count()).toBe(1)
})
