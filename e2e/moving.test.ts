/*
 * Moves tasks and texts between lists, tasks and projects, and checks where they show up
 * afterwards. The ways covered are the move dialog, the menu of a task's line, the transfer
 * station and bringing events in; other tests follow the project tree, the structure map and the
 * way between chat and task. The helpers read a list's titles in page order, choose from the menu
 * and open a task as a page of its own. In places the records are changed directly, to play a
 * colleague whose change the open page has not heard of.
 */
import { expect, test } from 'vitest'
import { expectPage, frame, front, hear, openEvent, records, see, tap, type, type Phone } from './harness'

const open = (project: string, account = '13800000001') => openEvent(account, project)
/**
 * Does not wait for rows: a list that is not there yet gives an empty answer. Callers poll it, or
 * wait first for something in the list.
 */
const tasks = async (phone: Phone, title: string) =>
  (await frame(phone, title).locator('.task-title').allInnerTexts()).map(text => text.trim())
const choose = async (phone: Phone, entry: string) => {
  await front(phone).getByLabel('菜单').tap()
  await tap(phone, entry)
}
/**
 * The first tap only selects the task, the second opens it. The wait for the title makes sure that
 * what follows acts on the new page and not on the project below.
 */
const openTask = async (phone: Phone, task: string) => {
  await tap(phone, task)
  await tap(phone, '详情')
  await expect.poll(() => front(phone).locator('.event-title').innerText()).toBe(task)
}

test('a task moves into a list of another project, and its old list shows only where it went', async () => {
  const phone = await open('城南门店翻新', '13800000002')
  await see(phone, '吧台木作安装')
  // Kept for the comparison at the end, after one task of the list has been seen.
  const before = await tasks(phone, '施工安排')
  await openTask(phone, '吧台木作安装')
  await choose(phone, '移动事项')
  // Going on without a project is refused, and the dialog stays open.
  await tap(phone, '下一步')
  await hear(phone, '请选择项目')
  const project = (name: string) => front(phone).getByRole('button').getByText(name).tap()

  await project('城南门店翻新')
  // The list in which the task already stands is refused as a target.
  await phone.getByRole('radio', { name: '施工安排' }).tap()
  await tap(phone, '下一步')
  await hear(phone, '不能移动到当前列表')
  await tap(phone, '上一步')
  await project('官网与小程序改版')
  // down into a task that has lists of its own
  await front(phone).getByLabel('进入移动端视觉稿').tap()
  await phone.getByRole('radio', { name: '页面' }).tap()
  await tap(phone, '下一步')
  await see(phone, '移动端视觉稿 · 页面')
  // With this on, a link stays behind in the old list.
  await phone.getByRole('switch', { name: '保留关联' }).tap()
  await tap(phone, '立即移动')
  await hear(phone, '操作成功')

  await front(phone).getByLabel('返回').tap()
  await frame(phone, '施工安排').getByLabel('关联').waitFor()
  // The link keeps title and place, so the old list reads as before although the task has gone.
  expect(await tasks(phone, '施工安排')).toEqual(before)
  await tap(phone, '吧台木作安装')
  await see(phone, '来源：官网与小程序改版 \\ 移动端视觉稿')
})

test('a task moves below another one of its project from the menu of its line', async () => {
  const phone = await open('官网与小程序改版', '13800000004')
  await tap(phone, '首页与案例页线框图')
  await phone.getByLabel('更多操作').tap()
  await tap(phone, '在项目内移动')
  await phone.getByLabel('进入移动端视觉稿').tap()
  await phone.getByRole('radio', { name: '页面' }).tap()
  await tap(phone, '移动')
  // The task has left this list; only the one it moved below remains.
  await expect.poll(() => tasks(phone, '设计')).toEqual(['移动端视觉稿'])
  await openTask(phone, '移动端视觉稿')
  // What is moved in goes to the end of the list.
  await expect.poll(async () => (await tasks(phone, '页面')).at(-1)).toBe('首页与案例页线框图')

  // the way there and back through the tree, which brings a deeper level when somebody goes down to it
  const navigate = async () => {
    await choose(phone, '查看')
    await tap(phone, '项目导航')
  }
  const radio = phone.getByRole('radio', { name: '首页与案例页线框图' })
  const title = () => front(phone).locator('.event-title').innerText()
  await navigate()
  await phone.getByLabel('进入移动端视觉稿').tap()
  await radio.tap()
  await tap(phone, '前往')
  await expect.poll(title).toBe('首页与案例页线框图')
  // the menu is the same where only its news stand
  await tap(phone, '动态')
  await navigate()
  // The tree opens at the event one is in, even though that lies a level down.
  await expect.poll(() => radio.isChecked()).toBe(true)
  await phone.locator('.tree-up').tap()
  await phone.getByRole('radio', { name: '移动端视觉稿' }).tap()
  await tap(phone, '前往')
  await expect.poll(title).toBe('移动端视觉稿')
})

test('what is laid into the transfer station is taken out in another project; a refusal leaves it there', async () => {
  const phone = await open('秋季新品发布会')
  for (const task of ['邀请函设计与寄送', '媒体与嘉宾名单']) {
    await openTask(phone, task)
    await choose(phone, '加入中转站')
    await hear(phone, '已加入')
    // Back to the project's page, where the next task of the loop is to be found.
    await front(phone).getByLabel('返回').tap()
  }
  // Picks one entry from the station and applies an action to it. The action is looked up inside
  // the station and exactly, since the same words may stand elsewhere on the page.
  const station = async (entry: string, action: string) => {
    await front(phone).getByRole('button', { name: '中转站' }).tap()
    await phone.getByText('事项 (').tap()
    await phone.getByRole('checkbox', { name: entry }).tap()
    await phone.locator('.station').getByText(action, { exact: true }).tap()
  }
  await openTask(phone, '邀请函设计与寄送')
  await station('邀请函设计与寄送', '移动')
  // A task cannot go into itself. That the next move of the same entry succeeds shows that the
  // refusal left it in the station.
  await hear(phone, '不能移动到自身')
  await phone.goBack()
  // The station has to be gone before the next step back, which is meant for the page below it.
  await phone.locator('.station').waitFor({ state: 'detached' })
  await front(phone).getByLabel('返回').tap()
  await front(phone).getByLabel('返回').tap()

  await tap(phone, '城南门店翻新')
  await station('邀请函设计与寄送', '移动')
  await expect.poll(async () => (await tasks(phone, '施工安排')).at(-1)).toBe('邀请函设计与寄送')
  await station('媒体与嘉宾名单', '关联')
  await frame(phone, '施工安排').getByLabel('关联').waitFor()
  // the list into which it came has the focus
  await frame(phone, '施工安排').getByLabel('内容菜单').waitFor()
  await front(phone).getByRole('button', { name: '中转站' }).tap()
  // One entry was moved and one linked, and both ways take it out of the station.
  await see(phone, '暂无数据')
})

test('a text that moves into a task leaves the project’s page, which is still open below', async () => {
  const phone = await open('客户服务手册 2.0')
  // Looks at whichever page is in front, so the same helper finds the text first in the project,
  // then in the task, and in the project again. It goes by words from the body, as the title alone
  // is not enough to tell it.
  const text = () => front(phone).locator('.content-frame', { hasText: '三步走完' })
  await text().getByText('退换货流程说明').tap()
  await text().getByLabel('内容菜单').tap()
  await tap(phone, '加入中转站')
  await openTask(phone, '版式与插图')
  await front(phone).getByRole('button', { name: '中转站' }).tap()
  await phone.getByText('图文 (').tap()
  await phone.getByRole('checkbox', { name: '退换货流程说明' }).tap()
  await phone.locator('.station').getByText('移动', { exact: true }).tap()
  await text().waitFor()
  await front(phone).getByLabel('返回').tap()
  // Something that remains on the project's page is awaited first, so that the zero below does not
  // come from a page not yet drawn.
  await see(phone, '退换货流程')
  await expect.poll(() => text().count()).toBe(0)
})

test('the structure map shows a project whole, opens deeper levels and leads to an event', async () => {
  const phone = await open('官网与小程序改版')
  await front(phone).getByLabel('菜单').tap()
  await tap(phone, '查看')
  await tap(phone, '项目总览')
  await see(phone, '10%')
  const node = (title: string) => front(phone).locator('.mind-node', { hasText: title })
  await expect.poll(async () => (await node('案例筛选接口').boundingBox())!.x).toBeLessThan(390)

  await front(phone).getByLabel('展开下一层').tap()
  await node('接口联调').waitFor()
  await tap(phone, '仅显示未完成')
  // This task is finished, so the filter takes it away.
  await expect.poll(() => node('首页与案例页线框图').count()).toBe(0)

  // two fingers, which go apart in ten moves
  const finger = await phone.context().newCDPSession(phone)
  // The fingers start at 200 and 210, ten pixels apart. The last move passes 80, which puts them
  // at 120 and 290, 170 apart.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', apart = 0) =>
    finger.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [200 - apart, 210 + apart].map((x, id) => ({ x, y: 700, id })),
    })
  await touch('touchStart')
  for (let move = 1; move <= 10; move++) await touch('touchMove', move * 8)
  await touch('touchEnd')
  await see(phone, '30%')
  // Each tap adds ten points, so four lead from 30% to 70%.
  for (let step = 0; step < 4; step++) await front(phone).getByLabel('放大').tap()
  await see(phone, '70%')
  // The root must not have slipped out on the left while the map grew.
  expect((await node('官网与小程序改版').boundingBox())!.x).toBeGreaterThan(0)

  await node('移动端视觉稿').tap()
  await tap(phone, '详情')
  await expectPage(phone, 'FrmEventDetail')
  await front(phone).getByLabel('返回').tap()
  await expectPage(phone, 'FrmDEventStructure')
  // The menu that the tapped node had opened must not be there on the way back.
  await front(phone).getByText('详情').waitFor({ state: 'hidden' })
})

test('tasks wait for each other by their numbers, and events of other projects join their list', async () => {
  const phone = await open('秋季新品发布会')
  await tap(phone, '筹备分工')
  const ofList = async (entry: string) => {
    await frame(phone, '筹备分工').getByLabel('内容菜单').tap()
    await tap(phone, entry)
  }
  const before = phone.getByLabel('媒体与嘉宾名单的前置项')
  await ofList('设置前置项')
  // This entry is refused and nothing closes, so the field can be filled again at once.
  await before.fill('1,9')
  await before.press('Enter')
  await hear(phone, '序号填写错误')
  await before.fill('4,1')
  await tap(phone, '完成')
  await hear(phone, '设置前置项完成')
  await ofList('设置前置项')
  // The dialog is opened anew to read what was saved: "4,1" comes back in order as "1,4".
  await expect.poll(() => before.inputValue()).toBe('1,4')
  await front(phone).getByLabel('返回').tap()

  await ofList('引入事项')
  await front(phone).getByRole('button').getByText('城南门店翻新').tap()
  await phone.getByRole('checkbox', { name: '水电改造验收' }).tap()
  await tap(phone, '下一步')
  await tap(phone, '立即引入')
  await expect.poll(async () => (await tasks(phone, '筹备分工')).at(-1)).toBe('水电改造验收')
})

test('whoever talks about a project goes on to the task that is meant', async () => {
  const phone = await open('秋季新品发布会')
  await tap(phone, '对话')
  await expectPage(phone, 'FrmMessageRoom')
  // a colleague has told there what he renamed
  records().run("UPDATE events SET title = '媒体名单' WHERE title = '媒体与嘉宾名单'")
  await front(phone).getByLabel('前往事项').tap()
  await see(phone, '媒体名单')
  await tap(phone, '对话')
  // The chat now belongs to the task, and the choice from its menu leads on from there.
  await expectPage(phone, 'FrmMessageRoom')
  await choose(phone, '项目事项')
  await phone.getByRole('radio', { name: '媒体名单' }).tap()
  await tap(phone, '前往')
  await expectPage(phone, 'FrmEventDetail')
  await see(phone, '媒体名单')
  // who is there already has chosen nothing yet
  await choose(phone, '查看')
  await tap(phone, '项目导航')
  await tap(phone, '前往')
  await hear(phone, '请选择要前往的事项')
  await phone.goBack()
  // After the dialog is closed, one step back leads to the chat from which the task was reached.
  await front(phone).getByLabel('返回').tap()
  await expectPage(phone, 'FrmMessageRoom')
})

test('whoever rewrites a task that a colleague has just moved keeps his words, and makes no second one', async () => {
  const phone = await open('官网与小程序改版', '13800000006')
  await tap(phone, '移动端视觉稿')
  await type(phone, '请输入...', '手机端视觉稿')
  // The row is deleted while the new words are still unsaved in the field. Going back is what
  // tries to save them.
  records().run("DELETE FROM listItems WHERE event = (SELECT idCode FROM events WHERE title = '移动端视觉稿')")
  await phone.goBack()
  await hear(phone, '此任务已被他人移到别处')
  await tap(phone, '取消')
  expect(await phone.getByPlaceholder('请输入...').inputValue()).toBe('手机端视觉稿')
  // Had saving made a new task in place of the missing one, it would be found here under the new
  // title.
  expect(records().all("SELECT 1 FROM events WHERE title = '手机端视觉稿'")).toEqual([])
})
