import { expect, test } from 'vitest'
import { expectPage, front, hear, records, see, tap, type, type Phone } from './harness'
import { messages, openInbox, openMenuOf } from './talking'

test('messages are brought to another room, one or several together', async () => {
  const phone = await openInbox('13800000001')
  await tap(phone, '秋季新品发布会')
  await openMenuOf(phone, '邀请函今天寄出 86 份。')
  await tap(phone, '多选')
  await tap(phone, '收到。预算会超吗？')
  await tap(phone, '转发 (2)')
  await tap(phone, '采购与供应')
  await hear(phone, '已转发')
  await phone.goBack()
  await tap(phone, '采购与供应')
  await tap(phone, '查看转发详情...')
  await see(phone, '关联消息列表')
  await expect.poll(() => messages(phone)).toEqual(['收到。预算会超吗？', '邀请函今天寄出 86 份。'])
  await front(phone).getByLabel('陈思远').tap()
  await see(phone, '加为伙伴')
})

/** Lets one message through and loses those that follow. Gives what mends the line. */
async function loseAfterFirst(phone: Phone) {
  let first: string | undefined
  const isLost = (body: string | null) => {
    const { v = '' } = JSON.parse(body ?? '{}') as { v?: string }
    const [, message] = /"clientId":"([^"]+)"/.exec(decodeURIComponent(atob(v))) ?? []
    return !!message && message !== (first ??= message)
  }
  const calls = /\/h5\/service\//
  await phone.route(calls, (route, request) =>
    request.method() === 'POST' && isLost(request.postData()) ? route.abort() : route.fallback(),
  )
  return () => phone.unroute(calls)
}

test('an event is sent to a partner, or to some of a group', async () => {
  const [phone, other] = [await openInbox('13800000001'), await openInbox('13800000003')]
  await tap(phone, '首页')
  await tap(phone, '秋季新品发布会')
  await see(phone, '筹备分工')
  await front(phone).getByLabel('菜单', { exact: true }).tap()
  await tap(phone, '分享')
  await tap(phone, '发送消息')
  await front(phone).getByText('赵一帆').waitFor()
  await tap(phone, '林可欣')
  // whoever was ticked before a search still counts
  await type(phone, '搜索伙伴', '赵')
  await tap(phone, '赵一帆')
  await tap(phone, '下一步')
  await see(phone, '发送到 林可欣、赵一帆')
  await type(phone, '请输入...', '请看一下分工')
  const mend = await loseAfterFirst(phone)
  await tap(phone, '发送')
  await hear(phone, '网络恢复后自动发送')
  const arrived = () =>
    records().all<{ count: number }>(
      `SELECT count(*) AS count FROM messages JOIN noticeContents ON noticeContents.idCode = content
        WHERE data LIKE '%请看一下分工%' GROUP BY messages.topic`,
    )
  expect(arrived()).toEqual([{ count: 1 }])
  await mend()
  await expect.poll(arrived).toEqual([{ count: 1 }, { count: 1 }])

  await front(phone).getByLabel('菜单', { exact: true }).tap()
  await tap(phone, '分享')
  await tap(phone, '发送消息')
  await tap(phone, '工作群')
  await tap(phone, '采购与供应')
  await phone.getByRole('checkbox', { name: '陈思远' }).tap()
  await tap(phone, '完成')
  await see(phone, '密聊@:陈思远')
  await type(phone, '请输入...', '展台的预算在里面')
  await tap(phone, '发送')
  await see(other, '周敏：展台的预算在里面')
  expect(records().get('SELECT isPrivate FROM messages ORDER BY idx DESC')).toEqual({ isPrivate: 1 })
})

test('a content is brought to where its people talk, and leads back to its place', async () => {
  const [phone, other] = [await openInbox('13800000001'), await openInbox('13800000003')]
  await tap(phone, '首页')
  await tap(phone, '秋季新品发布会')
  await tap(phone, '筹备分工')
  await front(phone).getByLabel('内容菜单').tap()
  await tap(phone, '发送到对话')
  await expectPage(phone, 'FrmMessageRoom')
  await tap(other, '秋季新品发布会')
  await expectPage(other, 'FrmMessageRoom')
  await front(other).locator('.message', { hasText: '筹备分工' }).getByText('秋季新品发布会').tap()
  await expectPage(other, 'FrmEventDetail')
  await front(other).locator('.qn-card-focused', { hasText: '筹备分工' }).waitFor()
})

test('who gets a part of an event that he is not in reads it, and may join from there', async () => {
  const phone = await openInbox('13800000003')
  await tap(phone, '周敏')
  await tap(phone, '官网与小程序改版')
  await expectPage(phone, 'FrmMessageContentLink')
  await see(phone, '首页与案例页线框图')
  expect(await front(phone).getByText('案例筛选接口').count()).toBe(0)
  await tap(phone, '加入事项')
  await expect.poll(() => front(phone).getByText('加入事项').count()).toBe(0)
  await see(phone, '首页与案例页线框图')
  await tap(phone, '官网与小程序改版')
  await expectPage(phone, 'FrmEventDetail')
  await front(phone).getByLabel('添加内容').waitFor()
})
