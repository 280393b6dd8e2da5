/*
 * Checks who belongs to an event and what follows from it: adding, inviting, joining, leaving,
 * removing, and handing the event over. The tests work through the pages as a user would, often
 * with a second phone signed in as somebody else to see what the change does there. Small helpers
 * find the member bar, tick people and read the member rows. Two tests also go to the records
 * directly, one to read who is at work, the other to remove somebody behind an open page.
 */
import { expect, test } from 'vitest'
import { demoId } from '../server/demo/ids'
import { personId } from '../server/demo/people'
import { EventClass } from '../src/model/eventClasses'
import { expectPage, front, hear, openEvent, openPhone, records, see, signIn, tap, type, type Phone } from './harness'

const open = (account: string, event = '2027 年度预算') => openEvent(account, event)
/**
 * Part of the text is enough, so "等" alone finds a bar whatever name and number it shows.
 */
const bar = (phone: Phone, text: string) => front(phone).locator('.member-bar').getByText(text)
const tick = (phone: Phone, name: string) => front(phone).getByRole('checkbox', { name }).tap()
/**
 * The answer is the attribute's text, to be compared with 'true' or 'false' as strings.
 */
const isAtWork = (phone: Phone, name: string) =>
  phone.getByRole('switch', { name: `${name} 待办` }).getAttribute('aria-checked')
/**
 * Checks the order as well as the people, and asks again until the list has settled.
 */
const expectNames = (phone: Phone, ...names: string[]) =>
  expect
    .poll(async () => {
      const rows = await front(phone).locator('.event-member .qn-row-title').allInnerTexts()
      // A row holds more than the name; what stands before the first white space is kept, as "陈思远"
      // from "陈思远 创建人".
      return rows.map(text => text.split(/\s/)[0])
    })
    .toEqual(names)

test('the owner adds colleagues, says who works on it, and removes one; members see it and may leave', async () => {
  // This phone is opened before the changes and keeps showing the old members until it is
  // refreshed below.
  const colleague = await open('13800000002')
  await bar(colleague, '陈思远 等3人').waitFor()

  const phone = await open('13800000001')
  await bar(phone, '陈思远 等3人').tap()
  await expectNames(phone, '周敏', '陈思远', '李晓明')
  await tap(phone, '添加')
  await tick(phone, '王雨桐')
  await type(phone, '搜索联系人', '浩然')
  await tick(phone, '孙浩然')
  // whoever was ticked before the search is still chosen
  await see(phone, '已选 2 人')
  await tap(phone, '确认')
  await expectNames(phone, '周敏', '陈思远', '李晓明', '孙浩然', '王雨桐')

  // A tap turns the switch over. This colleague was at work, so it ends at false.
  await phone.getByRole('switch', { name: '陈思远 待办' }).tap()
  await expect.poll(() => isAtWork(phone, '陈思远')).toBe('false')
  await phone.getByRole('switch', { name: '王雨桐 待办' }).tap()
  await expect.poll(() => isAtWork(phone, '王雨桐')).toBe('true')
  await tap(phone, '删除')
  await tick(phone, '孙浩然')
  await tap(phone, '确认')
  await expectNames(phone, '周敏', '陈思远', '李晓明', '王雨桐')
  await phone.goBack()
  // Three members, two added and one removed make four. The name in front changes with the one who
  // is now at work.
  await bar(phone, '王雨桐 等4人').waitFor()

  await front(colleague).getByLabel('刷新').tap()
  await bar(colleague, '王雨桐 等4人').tap()
  await expectNames(colleague, '周敏', '李晓明', '陈思远', '王雨桐')
  // Counting does not wait, so it comes after the rows have been seen; otherwise a page still
  // loading would pass.
  expect(await front(colleague).getByText('添加').count()).toBe(0)
  await tap(colleague, '退出事项')
  await tap(colleague, '是')
  // the event is closed to him from now on
  await expectPage(colleague, 'FrmHome')
  // Only visible matches count, as pages below may still hold the title.
  await expect.poll(() => front(colleague).getByText('2027 年度预算').locator('visible=true').count()).toBe(0)
})

test('whoever is taken out is led out of all that he has open of it, and told why', async () => {
  const launch = '秋季新品发布会'
  // One phone goes down to the members of a task inside the event, the other to the event's chat.
  // Both must have arrived before the owner removes them, so that different depths are tested.
  const reader = await open('13800000002', launch)
  await tap(reader, '邀请函设计与寄送')
  await tap(reader, '详情')
  await bar(reader, '等2人').tap()
  await expectPage(reader, 'DlgManageMembers')
  const talker = await open('13800000008', launch)
  await tap(talker, '对话')
  await expectPage(talker, 'FrmMessageRoom')

  const phone = await open('13800000001', launch)
  await bar(phone, '等').tap()
  await tap(phone, '删除')
  await tick(phone, '李晓明')
  await tick(phone, '何佳怡')
  await tap(phone, '确认')
  for (const gone of [reader, talker]) {
    await hear(gone, `您已被移出：${launch}`)
    await expectPage(gone, 'FrmHome')
  }
})

const addBy = async (phone: Phone, entry: string) => {
  // Exact, because the label "内容菜单" contains this one.
  await front(phone).getByLabel('菜单', { exact: true }).tap()
  await tap(phone, '更多')
  await tap(phone, entry)
}

test('the owner picks people from one source, says who works on it, and takes them over into a task', async () => {
  const phone = await open('13800000001')
  await addBy(phone, '邀请成员')
  await tap(phone, '山岚设计')
  await tick(phone, '林可欣')
  await phone.getByRole('switch', { name: '林可欣 待办' }).tap()
  await tap(phone, '确认')
  await bar(phone, '等4人').tap()
  await expect.poll(() => isAtWork(phone, '林可欣')).toBe('true')
  await phone.goBack()

  await tap(phone, '汇总并准备评审材料')
  await tap(phone, '详情')
  await expect.poll(() => front(phone).getByText('部门预算').count()).toBe(0)
  await addBy(phone, '添加成员')
  await tick(phone, '王雨桐')
  await tap(phone, '父事项')
  await tick(phone, '林可欣')
  // One was ticked among the first people shown and one under the parent event; the choice has to
  // survive the change of source.
  await see(phone, '已选 2 人')
  await tap(phone, '确认')
  // The owner and the two just chosen.
  await bar(phone, '等3人').tap()
  await expectNames(phone, '周敏', '林可欣', '王雨桐')
})

test('a colleague joins a project that is open to the workspace', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000003')
  await tap(phone, '官网与小程序改版')
  await bar(phone, '加入').tap()
  // Either name may stand in front; what matters is that six are counted.
  await bar(phone, '王雨桐 等6人').or(bar(phone, '林可欣 等6人')).waitFor()
  // members add contents
  await front(phone).getByLabel('添加内容').waitFor()
  // The button for adding contents has appeared by now, so the page already knows the new member.
  expect(await bar(phone, '加入').count()).toBe(0)
})

test('whoever was invited by number finds the event among his notices, and joins', async () => {
  const phone = await open('13800000001')
  await bar(phone, '等').tap()
  await tap(phone, '添加')
  // Ticked before the way leads to the invitation by number, to see that this choice is not lost.
  await tick(phone, '赵一帆')
  await tap(phone, '手机号邀请')
  await type(phone, '姓名或手机号', '13800000008')
  await tap(phone, '添加')
  await tap(phone, '邀请')
  await see(phone, '邀请中')
  // he was ticked before
  await front(phone).locator('.event-member', { hasText: '赵一帆' }).waitFor()

  const guest = await openPhone()
  await signIn(guest, '13800000008')
  await tap(guest, '消息')
  await tap(guest, '邀请您加入：2027 年度预算')
  await tap(guest, '2027 年度预算')
  await bar(guest, '加入').tap()
  await front(guest).getByLabel('添加内容').waitFor()
  await guest.goBack()
  await see(guest, '已同意')
  // The same notice is followed through: it turns to agreed, loses its unread mark and stays the
  // only one.
  const notice = guest.locator('.notice-body', { hasText: '邀请您加入：2027 年度预算' })
  await expect.poll(() => notice.getByLabel('未读').count()).toBe(0)
  expect(await notice.count()).toBe(1)
})

test('the owner hands an event over', async () => {
  const phone = await open('13800000001')
  await front(phone).getByLabel('菜单').tap()
  await tap(phone, '更多')
  await tap(phone, '转让创建人')
  await front(phone).getByRole('radio', { name: '陈思远' }).tap()
  await tap(phone, '确认')
  await see(phone, '确定将创建人由 周敏 变更为 陈思远 ?')
  await tap(phone, '确定')
  // what only the owner may do is gone at once
  await front(phone).locator('.member-bar-closed').tap()
  await see(phone, '退出事项')
  // The new owner leads the list and bears the title there.
  await expect.poll(() => front(phone).locator('.event-member').first().innerText()).toContain('陈思远 创建人')
})

test('the people of an event stand side by side, where its owner adds and removes them', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await tap(phone, '客户服务手册 2.0')
  await front(phone).getByLabel('菜单').tap()
  await tap(phone, '查看')
  await tap(phone, '成员列表')
  await front(phone).getByLabel('添加新成员').tap()
  await tap(phone, '团队 - 山岚设计')
  await tick(phone, '孙浩然')
  // Set before confirming, so that the new member arrives with work already given.
  await phone.getByRole('switch', { name: '孙浩然 待办' }).tap()
  await tap(phone, '确认')
  await front(phone).getByLabel('删除孙浩然').waitFor()
  const atWork = 'SELECT event FROM eventMembers WHERE user = ? AND executor = 1'
  // Somebody may be at work in several events, so the result only has to contain this one.
  expect(records().all(atWork, personId('孙浩然'))).toContainEqual({
    event: demoId(EventClass.Event, '客户服务手册 2.0'),
  })
  await front(phone).getByLabel('删除孙浩然').tap()
  await see(phone, '确定要删除成员 孙浩然 ？')
  await tap(phone, '是')
  await expect.poll(() => front(phone).getByText('孙浩然').count()).toBe(0)
})

test('who was taken out meanwhile goes from the list as soon as somebody gives him work', async () => {
  const phone = await open('13800000002', '城南门店翻新')
  await bar(phone, '等').tap()
  const work = phone.getByRole('switch', { name: '孙浩然 待办' })
  // The switch must be on the page before the member is deleted, or there would be nothing left to
  // tap.
  await work.waitFor()
  // Goes past the server's functions, so the open page still shows the member. It takes him out of
  // all events.
  records().run('DELETE FROM eventMembers WHERE user = ?', personId('孙浩然'))
  await work.tap()
  await hear(phone, '该用户不是成员')
  await expect.poll(() => work.count()).toBe(0)
})
