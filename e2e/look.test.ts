import { test } from 'vitest'
import { front, openPhone, see, shot, signIn, tap } from './harness'

test('lists look', async () => {
  const phone = await openPhone({ viewport: { width: 1280, height: 800 }, deviceScaleFactor: 1, isMobile: false })
  await signIn(phone, '13800000001')
  await tap(phone, '年度供应商评审')
  await see(phone, '评审会议')
  await phone.waitForTimeout(1000)
  await front(phone).getByText('现场评审：前六家').first().tap()
  await phone.waitForTimeout(800)
  console.log(await shot(phone, 'lists wide 1'))
  await front(phone).getByText('各部门打分').tap()
  await phone.getByLabel('更多操作').tap()
  await tap(phone, '在项目内移动')
  await phone.waitForTimeout(1500)
  console.log(await shot(phone, 'lists wide 2'))
}, 90000)
