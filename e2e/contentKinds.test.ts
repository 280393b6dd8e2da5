import { expect, test } from 'vitest'
import {
  cutNetwork,
  expectPage,
  frame,
  front,
  hear,
  openEvent,
  records,
  restoreNetwork,
  see,
  tap,
  type,
  type Phone,
} from './harness'

const open = (account: string, project = '城南门店翻新') => openEvent(account, project)
async function add(phone: Phone, tool: string) {
  await front(phone).getByLabel('添加内容').tap()
  await phone.locator('.tools').getByText(tool, { exact: true }).tap()
}

const LOCKED = '内容已锁定，不能修改'
/** As a colleague does while somebody writes. Gives what takes it back. */
function lock(title: string) {
  const set = (locked: number) => records().run('UPDATE contentLinks SET locked = ? WHERE title = ?', locked, title)
  set(1)
  return () => set(0)
}

test('a member asks for a vote, colleagues vote without their names, and everybody sees the count', async () => {
  const phone = await open('13800000001', '校园招聘：设计与工程岗位')
  await add(phone, '投票')
  // what was begun goes on, also after a look at the event
  for (const text of ['线上面试', '现场面试']) {
    await tap(phone, '单选投票')
    await tap(phone, '添加选项')
    await phone.locator('input:focus').fill(text)
    await phone.goBack()
    await expectPage(phone, 'FrmEventDetail')
  }
  await tap(phone, '单选投票')
  await type(phone, '补充描述(选填)', '下周三下午')
  await phone.goBack()
  await expectPage(phone, 'FrmEventDetail')
  await tap(phone, '单选投票')
  await expect.poll(() => front(phone).getByPlaceholder('补充描述(选填)').inputValue()).toBe('下周三下午')
  // the line that Enter begins stays empty, and is offered to nobody
  await front(phone).getByPlaceholder('请输入选项').last().press('Enter')
  await expect.poll(() => front(phone).getByPlaceholder('请输入选项').count()).toBe(3)
  await phone.getByRole('switch', { name: '匿名投票' }).tap()
  await tap(phone, '开始投票')
  await expectPage(phone, 'FrmEventDetail')
  await see(phone, '现场面试')

  const colleague = await open('13800000006', '校园招聘：设计与工程岗位')
  await tap(colleague, '开始投票')
  await colleague.getByRole('radio', { name: '现场面试' }).tap()
  const unlock = lock('投票')
  await tap(colleague, '提交投票')
  await hear(colleague, LOCKED)
  unlock()
  await tap(colleague, '提交投票')
  await hear(colleague, '投票创建成功')

  // a refused vote has left a record
  records().run(
    `INSERT INTO voteRecords (idCode, vote, user) SELECT 'refused', vote, creator FROM voteRecords
      JOIN contentLinks ON content = vote WHERE contentLinks.title = '投票'`,
  )
  await front(phone).getByLabel('刷新').tap()
  const vote = frame(phone, '现场面试')
  await expect.poll(() => vote.locator('.vote-option').allInnerTexts()).toEqual(['线上面试\n0', '现场面试\n1'])
  expect(await vote.getByText('林可欣').count()).toBe(0)
  expect(await vote.locator('.vote-bar span').last().getAttribute('style')).toBe('width: 100%;')

  await vote.getByText('设置', { exact: true }).tap()
  await front(phone).getByLabel('移除选项').first().tap()
  await expect.poll(() => front(phone).getByLabel('移除选项').count()).toBe(2)
  await phone.goBack()
  await expect.poll(() => vote.locator('.vote-option').allInnerTexts()).toEqual(['现场面试\n1'])
})

test('work is counted by reports, and a new total moves the progress', async () => {
  const phone = await open('13800000001')
  await tap(phone, '外墙涂刷')
  const card = frame(phone, '外墙涂刷')
  await card.getByText('56.3%').waitFor()

  const report = async (amount: string) => {
    await card.getByText('添加报量').tap()
    await phone.locator('input:focus').fill(amount)
  }
  await report('70')
  await card.getByLabel('删除报量').tap()
  await tap(phone, '确定')
  await expect.poll(() => card.locator('.report').count()).toBe(2)
  await report('60')
  await card.getByText('完成合计').tap()
  await card.getByText('240 平方米').waitFor()
  await card.getByText('75%').waitFor()

  await card.getByPlaceholder('请输入总量').fill('300')
  // while the total is saved
  await card.getByPlaceholder('单位').fill('㎡')
  await card.getByText('完成合计').tap()
  await card.getByText('80%').waitFor()
  await card.getByText('240 ㎡').waitFor()

  await card.getByLabel('进度').fill('40')
  await see(phone, '直接修改进度将会清除报量明细，是否继续?')
  await tap(phone, '放弃')
  await card.getByText('80%').waitFor()
  await card.getByLabel('进度').fill('40')
  await tap(phone, '继续')
  await card.getByText('120 ㎡').waitFor()
  expect(await card.locator('.report').count()).toBe(0)

  // without a line he is asked before he goes, and what he typed is saved as soon as there is one
  await cutNetwork(phone.context())
  await report('30')
  await card.getByText('完成合计').tap()
  await card.getByText('未保存').waitFor()
  await phone.goBack()
  await see(phone, '内容还没有保存')
  await tap(phone, '取消')
  await restoreNetwork(phone.context())
  await card.getByText('30 ㎡').waitFor()
})

test('a fee is typed in, and its sum stands beside the folded title', async () => {
  const phone = await open('13800000001')
  await add(phone, '费用')
  await tap(phone, '输入金额')
  await phone.locator('input:focus').fill('1234567.5')
  const unlock = lock('费用')
  await phone.keyboard.press('Enter')
  await hear(phone, LOCKED)
  unlock()
  // what was refused is still to be saved
  await front(phone).getByPlaceholder('输入金额').press('Enter')
  await see(phone, '1,234,567.50')
  await frame(phone, '费用').locator('.content-title').tap()
  await frame(phone, '费用').getByText('1,234,567.50元').waitFor()
})

test('a colleague submits his work, and it is passed', async () => {
  const phone = await open('13800000001', '老客户回访计划')
  await add(phone, '审核')
  for (const [button, name] of [
    [0, '何佳怡'],
    [1, '周敏'],
  ] as const) {
    await frame(phone, '审核').getByText('添加', { exact: true }).nth(button).tap()
    await expectPage(phone, 'DlgSelectContactList')
    await tap(phone, name)
    await tap(phone, '确认')
    await frame(phone, '审核').locator('.audit-name', { hasText: name }).waitFor()
  }

  // who only looks on is asked like others
  records().run(
    `UPDATE eventMembers SET owner = 0, executor = 0, observer = 1 WHERE user = (SELECT idCode FROM users WHERE name = '何佳怡')
     AND event = (SELECT idCode FROM events WHERE title = '老客户回访计划')`,
  )
  const colleague = await open('13800000008', '老客户回访计划')
  await tap(colleague, '提交审核')
  await tap(colleague, '确定')
  await see(colleague, '待审核')

  await front(phone).getByLabel('刷新').tap()
  await tap(phone, '审核通过')
  await tap(phone, '取消')
  await tap(phone, '审核通过')
  await tap(phone, '确定')
  await expect.poll(() => frame(phone, '审核').locator('.audit-done').count()).toBe(2)
})

test('an approval is asked for on a snapshot of the event, sent back, and given to what was mended', async () => {
  const phone = await open('13800000001')
  await add(phone, '审批')
  await tap(phone, '设置申请')
  await expectPage(phone, 'FrmSnapshotDetail')
  await type(phone, '请输入申请说明', '预算追加 8,000 元')
  await tap(phone, '添加审批人')
  await tap(phone, '李晓明')
  await tap(phone, '确认')
  await see(phone, '待审')
  await tap(phone, '发起申请')
  await tap(phone, '确定')
  await see(phone, '在审')

  const leader = await open('13800000002')
  await front(leader).getByLabel('菜单').tap()
  await tap(leader, '查看')
  await tap(leader, '我的审批')
  await tap(leader, '城南门店翻新-审批')
  await see(leader, '预算追加 8,000 元')
  await tap(leader, '退回')
  await tap(leader, '确定')
  await leader.locator('.approve-state', { hasText: '退回' }).waitFor()

  await front(phone).getByLabel('返回').tap()
  records().run("UPDATE events SET title = '城南门店翻新二期' WHERE title = '城南门店翻新' AND parent IS NULL")
  await front(phone).getByLabel('刷新').tap()
  await see(phone, '审批通过: 0 / 1')
  await tap(phone, '查看申请详情')
  await see(phone, '城南门店翻新二期')
  await tap(phone, '继续发起申请')
  await tap(phone, '确定')
  await see(phone, '在审')

  await leader.goBack()
  await tap(leader, '城南门店翻新二期-审批')
  await tap(leader, '通过')
  await tap(leader, '取消')
  await tap(leader, '通过')
  await tap(leader, '确定')
  await see(leader, '已通过')
  await leader.goBack()
  await see(leader, '暂无数据')
  await front(phone).getByLabel('返回').tap()
  await see(phone, '审批通过: 1 / 1')
})

test('expenses are recorded with a category, summed up, planned and deleted', async () => {
  const phone = await open('13800000001', '校园招聘：设计与工程岗位')
  await tap(phone, '宣讲会开支')
  const card = frame(phone, '宣讲会开支')
  await card.getByText('2,180.00').waitFor()
  await tap(phone, '+ 记一笔')
  await expectPage(phone, 'DlgFinanceDetailEdit')
  for (const key of '50.5') await tap(phone, key)
  await tap(phone, '选择分类')
  await phone.getByRole('radio', { name: '市内交通' }).tap()
  await tap(phone, '确定')
  const unlock = lock('宣讲会开支')
  await tap(phone, '完成')
  await hear(phone, LOCKED)
  unlock()
  // it was left open for so long that the server has forgotten it
  records().run('DELETE FROM financeEntries WHERE saved = 0')
  await tap(phone, '+ 再记一笔')
  await expect.poll(() => phone.getByLabel('金额').innerText()).toBe('')
  await phone.keyboard.type('20')
  await tap(phone, '完成')
  await card.getByText('2,250.50').waitFor()

  // meanwhile a colleague plans the income
  records().run("UPDATE contentLinks SET data = json_set(data, '$.budgetIncome', 4000) WHERE title = ?", '宣讲会开支')
  await tap(phone, '预算')
  await front(phone).getByLabel('支出预算', { exact: true }).tap()
  await tap(phone, '5')
  await tap(phone, '保存')
  await card.getByText('60,005.00').waitFor()
  await card.getByText('4,000.00').waitFor()

  await tap(phone, '查看明细')
  await expectPage(phone, 'DlgFinanceDetail')
  await see(phone, '记一笔(5)')
  const entry = front(phone).locator('.money-row', { hasText: '20.00' })
  const { x, y } = (await entry.boundingBox())!
  const touches = await phone.context().newCDPSession(phone)
  const touch = (type: 'touchStart' | 'touchMove', by: number) =>
    touches.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x: x + 300 - by, y: y + 20 }] })
  await touch('touchStart', 0)
  for (const by of [20, 60, 100]) await touch('touchMove', by)
  await touches.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await entry.getByText('删除').tap()
  await tap(phone, '确定')
  await see(phone, '记一笔(4)')
  await phone.goBack()
  await card.getByText('2,230.50').waitFor()

  // whoever gives up what was saved without an answer has recorded nothing
  const recorded = () => records().all('SELECT idCode FROM financeEntries WHERE saved = 1').length
  const before = recorded()
  await tap(phone, '+ 记一笔')
  await tap(phone, '7')
  await phone.route(/detail\.upsert/, async route => {
    await route.fetch()
    await route.abort()
  })
  await tap(phone, '完成')
  await hear(phone, '请稍后再试')
  expect(recorded()).toBe(before + 1)
  await phone.unrouteAll()
  await phone.goBack()
  await tap(phone, '确定')
  await expect.poll(recorded).toBe(before)
})
