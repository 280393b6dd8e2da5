import { expect, test } from 'vitest'
import { personId } from '../server/demo/people'
import { cutNetwork, expectPage, front, openPhone, records, restoreNetwork, see, signIn, tap, type } from './harness'

test('a follower asks a service account for something by its template, and finds it there again', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await tap(phone, '我的')
  await tap(phone, '服务号')
  await tap(phone, '会展服务台')
  await see(phone, '新到 40 套轨道射灯')
  await type(phone, '关键字', '设备')
  await tap(phone, '业务服务')
  await see(phone, '已使用:36次')
  // what he looks for stays in the field of the next list
  expect(await front(phone).getByText('展台搭建', { exact: true }).count()).toBe(0)
  await front(phone).getByLabel('清除').tap()
  await see(phone, '已使用:8次')
  await tap(phone, '设备租借')
  await see(phone, '次日可取')
  await tap(phone, '预览')
  await see(phone, '取件前确认')
  await tap(phone, '应 用')
  await expectPage(phone, 'FrmEventDetail')
  await see(phone, '流水号:')
  await phone.goBack()
  await expectPage(phone, 'DlgKnowledgeTeamInfo')
  await front(phone).getByRole('tab', { name: '我的' }).tap()
  await see(phone, '设备租借')
  expect(await front(phone).getByText('新到 40 套轨道射灯').count()).toBe(0)
})

test('a post leads to whoever publishes it', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000003')
  await tap(phone, '我的')
  await tap(phone, '使用指南')
  await tap(phone, '看清今天')
  await front(phone).getByLabel('新手学堂').tap()
  await expectPage(phone, 'DlgKnowledgeTeamInfo')
  await tap(phone, '立即关注')
  await see(phone, '1级粉丝')
  await tap(phone, '业务服务')
  await see(phone, '新员工入职')
})

test('whoever runs a service account finds it once among those that he follows, and also without an answer', async () => {
  records().run(
    "INSERT INTO learners (team, user, idCode) SELECT idCode, ?, idCode FROM teams WHERE knowledge <> ''",
    personId('赵一帆'),
  )
  const phone = await openPhone()
  await signIn(phone, '13800000005')
  await tap(phone, '我的')
  await see(phone, '会展服务台')
  await cutNetwork(phone.context())
  await tap(phone, '服务号')
  await expectPage(phone, 'FrmKnowledgeCenter')
  const rows = front(phone).locator('.qn-row-title')
  await expect.poll(() => rows.allInnerTexts()).toEqual(['会展服务台'])
  // the list asks again by itself
  await restoreNetwork(phone.context())
  await expect.poll(() => rows.allInnerTexts()).toEqual(['会展服务台', '新手学堂'])
})
