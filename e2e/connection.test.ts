import { expect, test } from 'vitest'
import {
  cutNetwork,
  expectPage,
  expectToStay,
  front,
  holdBack,
  openPhone,
  restoreNetwork,
  see,
  signIn,
  tap,
} from './harness'

const SERVICE = /\/h5\/service\//

test('the app opens although the server takes requests and never answers', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await phone.route(SERVICE, () => {})
  await phone.reload()
  await expectToStay(phone, 'FrmHome')
})

test('an event that is answered late stays away from another tab', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000002')
  await see(phone, '秋季新品发布会')
  const letGo = await holdBack(phone, SERVICE)
  await tap(phone, '秋季新品发布会')
  await tap(phone, '我的')
  letGo()
  await expectToStay(phone, 'FrmMineC')
})

test('an open app whose files have been replaced on the server offers a fresh start', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000003')
  await tap(phone, '我的')
  await see(phone, '设置')
  // what is fetched ahead is here
  await phone.waitForLoadState('networkidle')
  const address = new URL(phone.url())
  address.hash = ''
  await phone.route(/\/assets\//, route => route.fulfill({ status: 404 }))
  const answerWith = (body: string) => phone.route(address.href, route => route.fulfill({ body }))
  // a wifi’s sign-in page answers for every server
  await answerWith('<h1>登录后上网</h1>')
  await tap(phone, '设置')
  await see(phone, '页面加载失败')
  expect(await phone.getByText('应用已更新').count()).toBe(0)
  await answerWith('<script src="./assets/app-next.js"></script>')
  await tap(phone, '重试')
  await see(phone, '应用已更新')
  await phone.unrouteAll()
  await tap(phone, '重新打开')
  await expectPage(phone, 'FrmHome')
  expect(await phone.getByText('应用已更新').count()).toBe(0)
})

test('lists whose files were lost on the way can be asked for again, and a fresh start is offered where that is in vain', async () => {
  const phone = await openPhone()
  const isLost = (path: string) => /\/assets\/tabs|\/h5\/$/.test(path)
  // the line breaks as soon as the first page stands
  await phone.route(
    ({ pathname }) => isLost(pathname),
    route => (route.request().isNavigationRequest() ? route.continue() : route.abort()),
  )
  await signIn(phone, '13800000001')
  await see(phone, '内容加载失败')
  await phone.unrouteAll()
  await tap(phone, '重试')
  await see(phone, '秋季新品发布会')

  // some browsers never ask again for a file that failed to come once
  await phone.route(/\/assets\/FrmMineC|\/assets\/FrmFriends|\/assets\/contacts/, route => route.abort())
  await tap(phone, '我的')
  await tap(phone, '通讯录')
  await see(phone, '部分内容没有加载成功')
  await phone.unrouteAll()
  await tap(phone, '稍后')
  await tap(phone, '重试')
  await expectPage(phone, 'FrmFriends')
})

test('the user’s own page is filled in once the server is back, also where the app was opened without it', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000002')
  await cutNetwork(phone.context())
  await phone.reload()
  await tap(phone, '消息')
  await see(phone, '加载更多')
  expect(await phone.getByText('没有新通知').count()).toBe(0)
  await tap(phone, '我的')
  await see(phone, '加载更多')
  await restoreNetwork(phone.context())
  await see(phone, '山岚设计')
  await see(phone, '今日日程')
})

test('contents that could not be loaded say so, and are asked for again', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000004')
  await phone.route(/subEventList/i, route => route.abort())
  await tap(phone, '秋季新品发布会')
  await tap(phone, '内容加载失败，点击重试')
  // it is asked for again by itself, too
  await phone.unrouteAll()
  await see(phone, '确定场地并签署租赁合同')

  await phone.route(/commentContent.getList/, route => route.abort())
  await tap(phone, '评论(3)')
  await see(phone, '评论加载失败，点击重试')
  await phone.unrouteAll()
  await tap(phone, '评论加载失败，点击重试')
  await front(phone).locator('.comment').first().waitFor()
})

test('a content that was added says nothing of a line that loses the page’s next load, and is shown as soon as it can be', async () => {
  const phone = await openPhone()
  await signIn(phone, '13800000002')
  await tap(phone, '秋季新品发布会')
  await front(phone).locator('.content-frame').first().waitFor()
  const lost = { getEventContentLinks: 0, 'workload.get': 0 }
  const lose = (call: keyof typeof lost) =>
    phone.route(new RegExp(call), route => {
      lost[call]++
      return route.abort()
    })
  /** the first load and its three further tries */
  const expectSilence = async (call: keyof typeof lost) => {
    await expect.poll(() => lost[call]).toBeGreaterThan(3)
    expect(await phone.getByText('请稍后再试').count()).toBe(0)
    await phone.unroute(new RegExp(call))
  }
  await lose('getEventContentLinks')
  await lose('workload.get')
  await front(phone).getByLabel('添加内容').tap()
  await phone.locator('.tools').getByText('工作量', { exact: true }).tap()
  await expectSilence('getEventContentLinks')
  const added = front(phone).locator('.content-frame', { hasText: '工作量' })
  await added.waitFor()
  await expectSilence('workload.get')
  await added.getByText('总量').waitFor()
})
