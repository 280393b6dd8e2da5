/*
 * Writes one very long event and drives a phone page through it, to check that only what lies near
 * the view is drawn while the rest stays reachable. The event gets five texts, a list of 250 tasks
 * and then fifty-five more texts, straight through the server's functions. Each test opens a phone
 * of its own at that event. Undrawn parts are stood for by placeholders that carry the titles they
 * replace. The tests that sort by hand drag with raw touch events and then compare the order on
 * the page with the order in the records.
 */
import type { Locator } from 'playwright-core'
import { beforeAll, expect, test } from 'vitest'
import { personId, workspaceId } from '../server/demo/people'
import { addContent, addEvent, addItem, setMember } from '../server/features/events/write'
import { ContentClass, EventClass } from '../src/model/eventClasses'
import { expectPage, front, openPhone, records, signIn, tap, team, type Phone } from './harness'

/**
 * One test carries task 3 down by 170 rows and expects it beyond index 160, so the list has to
 * stay clearly longer than that.
 */
const TASKS = 250
const title = '全年总项目'

beforeAll(() => {
  const creator = personId('周敏')
  const common = { creator, tenant: workspaceId('山岚设计') }
  const { idCode: event } = addEvent(team(), { ...common, purpose: EventClass.Project, title })
  setMember(team(), event, creator, { owner: 1 })
  const text = '第一版方案已经发给客户，等回复后再定材料。'
  // Both ends count: 1 to 5 makes five texts, 6 to 60 makes fifty-five.
  const addTexts = (from: number, to: number) => {
    for (let n = from; n <= to; n++)
      addContent(team(), { event, creator, title: `内容 ${n}`, kind: ContentClass.Result, data: { text } })
  }
  addTexts(1, 5)
  const list = addContent(team(), { event, creator, title: '长清单', kind: ContentClass.SubEventList }).content
  // A row takes two records, the task itself and the item that ties it to the list.
  for (let n = 1; n <= TASKS; n++) {
    const task = addEvent(team(), { ...common, purpose: EventClass.Task, title: `任务 ${n}` })
    addItem(team(), { list, kind: ContentClass.SubEventItem, creator, event: task.idCode })
  }
  addTexts(6, 60)
})

async function open() {
  const phone = await openPhone()
  await signIn(phone, '13800000001')
  await tap(phone, title)
  await expectPage(phone, 'FrmEventDetail')
  // Exact, since "任务 1" is also the beginning of "任务 10" and "任务 100". The wait ends when the
  // first row is really drawn.
  await front(phone).getByText('任务 1', { exact: true }).waitFor()
  return phone
}
const places = (phone: Phone) => front(phone).locator('.far-part')
const drawn = (phone: Phone) => front(phone).locator('.content-frame, .task')
const rowOf = (phone: Phone, task: number) =>
  front(phone).locator('.drag-row', { has: phone.getByText(`任务 ${task}`, { exact: true }) })
/** What is in view stands there as itself. */
const expectDrawn = (phone: Phone) =>
  expect
    .poll(() =>
      places(phone).evaluateAll(all =>
        all
          .map(place => place.getBoundingClientRect())
          .some(({ top, bottom }) => bottom > 0 && top < innerHeight && bottom > top),
      ),
    )
    .toBe(false)

test('of a long event only what somebody came near is drawn; what he adds at its end comes into view', async () => {
  const phone = await open()
  // The event holds 60 texts and 250 tasks, so a count below 80 shows that most are left out.
  expect(await drawn(phone).count()).toBeLessThan(80)
  await front(phone).getByLabel('添加内容').tap()
  await phone.locator('.tools').getByText('任务列表').tap()
  // The new list is empty, and this hint is how it is recognised.
  const added = front(phone).getByText('暂无列表项')
  await added.waitFor()
  await expect.poll(async () => (await added.boundingBox())!.y).toBeLessThan(844)
  await expectDrawn(phone)
  expect(await drawn(phone).count()).toBeLessThan(100)

  // whoever folds what he sees brings the next nearer
  for (const name of ['内容 58', '内容 57', '内容 56', '内容 55']) {
    const head = front(phone).locator('.content-title', { hasText: name })
    await head.tap()
    await head.tap()
  }
  await expectDrawn(phone)
})

/** A finger on a row that is lifted by then. */
async function lift(phone: Phone, row: Locator) {
  // Scrolling may first bring a row that is still to be filled. Its box is measured only after
  // that, because the touch aims at fixed coordinates and would otherwise miss.
  await row.scrollIntoViewIfNeeded()
  await row.locator('.task').waitFor()
  const { x, y, height } = (await row.boundingBox())!
  // A tap goes down and up at once. Holding a row and carrying it needs the single touch events,
  // which the DevTools session can send.
  const finger = await phone.context().newCDPSession(phone)
  // The way is counted from where the finger came down, not from the last move: 30 and then 35
  // ends 35 pixels below the start, not 65.
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', way = 0) =>
    finger.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: type === 'touchEnd' ? [] : [{ x: x + 150, y: y + height / 2 + way }],
    })
  await touch('touchStart')
  // Callers may move at once, as the row is already lifted when they get the handle. They have to
  // call drop to end the touch.
  await front(phone).locator('.drag-lifted').waitFor()
  return { height, move: (way: number) => touch('touchMove', way), drop: () => touch('touchEnd') }
}
/**
 * Titles in the order of their saved positions. The list is found by its title, so no other
 * content may bear the same one.
 */
const stored = () =>
  records()
    .all<{ title: string }>(
      `SELECT events.title FROM listItems JOIN events ON events.idCode = event
       WHERE list = (SELECT content FROM contentLinks WHERE title = '长清单') ORDER BY position`,
    )
    .map(task => task.title)
/** One place stands for many rows. */
const shown = async (phone: Phone) =>
  (await front(phone).locator('.drag-list').locator('.task-title, .far-part').allTextContents()).flatMap(text =>
    text.trim().split('\n'),
  )

test('far rows of a list are sorted by hand, and its place is kept while another page or view is open', async () => {
  const phone = await open()
  // one place stands for many rows
  await front(phone).locator('.far-rows', { hasText: '任务 60' }).scrollIntoViewIfNeeded()
  const row = rowOf(phone, 60)
  const { height, move, drop } = await lift(phone, row)
  // Three rows up in eight equal moves: the fourth is at one and a half rows, the eighth at three.
  for (let step = 1; step <= 8; step++) await move((-3 * height * step) / 8)
  await drop()
  // Task 60 starts at index 59, so an index below 58 means that it passed at least two rows.
  await expect.poll(async () => (await shown(phone)).indexOf('任务 60')).toBeLessThan(58)
  // The page is read once and the records are polled until they agree, as saving may come later
  // than the drop.
  await expect.poll(stored).toEqual(await shown(phone))

  const moved = front(phone).getByText('任务 60', { exact: true })
  await moved.tap()
  await front(phone).getByText('详情').waitFor()
  // a row in use moves to where the keyboard leaves it room
  let top = NaN
  // The old value is read before the new one is assigned, so this compares two measurements that
  // follow each other. NaN equals nothing, which makes the first round fail; the row has to be
  // found twice at the same height.
  const rests = async () => top === (top = (await moved.boundingBox())!.y)
  await expect.poll(rests, { interval: 500 }).toBe(true)
  await tap(phone, '详情')
  await expect.poll(() => front(phone).locator('.event-title').innerText()).toBe('任务 60')
  await front(phone).getByLabel('返回').tap()
  // Distance from where the row came to rest. While the row has no box, the distance is infinite
  // and the poll goes on.
  const isBack = async () => Math.abs(((await moved.boundingBox())?.y ?? Infinity) - top)
  await expect.poll(isBack).toBeLessThan(40)
  // the event's other views are pages of their own
  await tap(phone, '动态')
  await front(phone).getByText('周敏创建了事项').waitFor()
  await tap(phone, '内容')
  await expect.poll(isBack).toBeLessThan(120)
})

test('a list that gets the focus leaves its rows under the finger, and its far rows take the room of rows', async () => {
  const phone = await open()
  const row = rowOf(phone, 8)
  await row.scrollIntoViewIfNeeded()
  // browsers hold nothing still at the top of a page, and some nowhere
  await front(phone)
    .locator('.page-body')
    .evaluate(page => (page.style.overflowAnchor = 'none'))
  // Measured after the scrolling and before the tap, as the place that the row must keep.
  const { y, height } = (await row.boundingBox())!
  await row.getByRole('checkbox').tap()
  // Attached is enough, as the creator's line may lie outside the view.
  await front(phone).locator('.content-creator').waitFor({ state: 'attached' })
  // With zero digits the two heights may differ by less than half a pixel.
  expect((await row.boundingBox())!.y).toBeCloseTo(y, 0)

  const list = front(phone).locator('.drag-list').first()
  // Were the undrawn rows given less room than drawn ones, the list would be lower than 250 rows.
  expect((await list.boundingBox())!.height).toBeGreaterThanOrEqual(TASKS * height)
})

test('a row is carried past hundreds of others, which come one by one', async () => {
  const phone = await open()
  const { height, move, drop } = await lift(phone, rowOf(phone, 3))
  expect(await front(phone).locator('.drag-list > *').count()).toBeLessThan(TASKS / 2)
  // The page moves under a finger that stays where it is. Task 3 starts at index 2, and 170 rows
  // further is about 172, which leaves some room above the 160 asked for below.
  await front(phone)
    .locator('.page-body')
    .evaluate((page, way) => page.scrollBy(0, way), 170 * height)
  // Scrolling by script sends no touch, so two small moves follow it while the row is still held.
  await move(30)
  await move(35)
  // The lifted row has to be in view again before it is let go.
  await expect.poll(async () => (await front(phone).locator('.drag-lifted').boundingBox())!.y).toBeGreaterThan(0)
  await drop()
  await expect.poll(() => stored().indexOf('任务 3')).toBeGreaterThan(160)
  await expect.poll(() => shown(phone)).toEqual(stored())
})

test('the keyboard gets from row to row, and a search in the browser finds all of them', async () => {
  const phone = await open()
  await rowOf(phone, 5).getByRole('checkbox').focus()
  for (let task = 6; task <= 35; task++) {
    // nobody is faster than the screen
    await rowOf(phone, task).getByRole('checkbox').waitFor()
    // the row itself is one stop, its mark another
    for (let stop = 0; stop < 2; stop++) await phone.keyboard.press('Tab')
  }
  // Reads the label of whatever has the focus. For a mark that is the title of its task.
  const inFocus = () => phone.evaluate(() => document.activeElement?.getAttribute('aria-label'))
  expect(await inFocus()).toBe('任务 35')

  // There must be placeholders beforehand, or finding none after the key press would prove
  // nothing.
  expect(await places(phone).count()).toBeGreaterThan(0)
  await phone.keyboard.press('Control+f')
  await expect.poll(() => places(phone).count()).toBe(0)
})

test('a link in the chat leads to a content far down', async () => {
  const phone = await open()
  const head = () => front(phone).locator('.content-title', { hasText: '内容 40' })
  // one place stands for it and others
  await front(phone).locator('.far-part', { hasText: '内容 40' }).scrollIntoViewIfNeeded()
  const menu = front(phone).getByLabel('内容菜单')
  // while those around it are still being drawn, a tap may miss it; one more right after it would take it back
  const openHead = async () => {
    // Taps only while the menu is not there. The answer may still be false right after a tap; the
    // next round, a second later, then finds the menu without tapping again.
    if (!(await menu.isVisible())) await head().tap()
    return menu.isVisible()
  }
  await expect.poll(openHead, { interval: 1000 }).toBe(true)
  await menu.tap()
  await tap(phone, '发送到对话')
  await expectPage(phone, 'FrmMessageRoom')
  // The last match is the newest message, the one just sent.
  await front(phone).getByText('内容 40').last().tap()
  await expectPage(phone, 'FrmEventDetail')
  await head().waitFor()
  // it stays in view while those above it get their texts
  await phone.waitForLoadState('networkidle')
  const { y } = (await head().boundingBox())!
  expect(y).toBeGreaterThan(44)
  expect(y).toBeLessThan(800)
  await expectDrawn(phone)
})
