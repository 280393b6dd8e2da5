import type { Page } from 'playwright-core'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from 'vitest'
import { openBrowser } from './pages/browser'

let browser: Awaited<ReturnType<typeof openBrowser>>
let page: Page

beforeAll(async () => void (browser = await openBrowser()))
afterAll(() => browser?.close())
beforeEach(async () => void (page = await browser.open()))
afterEach(() => page.close())

const inFront = () => page.locator('[data-page]:visible')
const tap = (text: string) => inFront().getByText(text, { exact: true }).click()
const heard = () => inFront().locator('.heard').innerText()

/** Exactly one page is in sight: a step, or a page without steps by its name. */
async function expectFront(front: string) {
  const seen = () =>
    inFront().evaluateAll(pages =>
      pages.map(each => each.querySelector('h2')?.innerText ?? (each as HTMLElement).dataset.page),
    )
  await expect.poll(seen).toEqual([front])
}

async function goDeep(steps: number) {
  await tap('进入')
  await expectFront('第 1 步')
  for (let step = 2; step <= steps; step++) {
    await tap('下一步')
    await expectFront(`第 ${step} 步`)
  }
}

const expectAppLeft = () => expect.poll(() => page.url()).toBe('about:blank#before')

test('each back press closes one page, and the last one leaves the app', async () => {
  await goDeep(3)
  await browser.pressBack()
  await expectFront('第 2 步')
  expect(await heard()).toBe('load show hide closed:backbutton show')
  expect(await inFront().locator('.answer').innerText()).toBe('load show backbutton unload')
  await inFront().getByPlaceholder('写点什么').fill('还在')
  await tap('下一步')
  await expectFront('第 3 步')
  await browser.pressBack()
  await expectFront('第 2 步')
  expect(await inFront().getByPlaceholder('写点什么').inputValue()).toBe('还在')
  await browser.pressBack()
  await expectFront('第 1 步')
  await browser.pressBack()
  await expectFront('FrmHome')
  await browser.pressBack()
  await expectAppLeft()
})

test('a page may refuse a press, and the next one still closes only that page', async () => {
  await goDeep(3)
  await tap('留下')
  await inFront().getByLabel('返回').click()
  await expect.poll(heard).toBe('load show backbutton')
  await tap('留下')
  await browser.pressBack()
  // Blindly, since looking into the page counts as a tap and would hide an entry that the browser skips.
  await new Promise(resolve => setTimeout(resolve, 500))
  await browser.pressBack()
  await expectFront('第 2 步')
})

test.each([
  { change: '关闭下面', steps: 3, then: ['第 3 步', '第 1 步', 'FrmHome'] },
  { change: '退两步', steps: 3, then: ['第 1 步', 'FrmHome'] },
  { change: '换成第九步', steps: 2, then: ['第 9 步', '第 1 步', 'FrmHome'] },
  { change: '去我的', steps: 3, then: ['FrmMineC'] },
])('after $change the back button still fits the pages', async ({ change, steps, then }) => {
  await goDeep(steps)
  await tap(change)
  for (const [index, front] of then.entries()) {
    if (index) await browser.pressBack()
    await expectFront(front)
  }
  await browser.pressBack()
  await expectAppLeft()
})

test('two quick presses close two pages', async () => {
  await goDeep(3)
  await browser.pressBack(2)
  await expectFront('第 1 步')
  await browser.pressBack()
  await expectFront('FrmHome')
})

test('a press that comes before the browser has followed to a new page closes that page', async () => {
  await goDeep(2)
  await browser.pressBack()
  await expectFront('第 1 步')
  // the browser drops the app's own move for the user's
  await page.evaluate(() => {
    history.go = () => {
      Reflect.deleteProperty(history, 'go')
      history.back()
    }
  })
  await tap('下一步')
  await expect.poll(heard).toMatch(/hide .*show$/)
  await expectFront('第 1 步')
  await browser.pressBack()
  await expectFront('FrmHome')
})

test('a forward press opens nothing', async () => {
  await goDeep(2)
  await browser.pressBack()
  await expectFront('第 1 步')
  await page.goForward()
  await expectFront('第 1 步')
  await browser.pressBack()
  await expectFront('FrmHome')
})

test('a reload in the depth starts at the first page, with nothing of the old ones behind it', async () => {
  await goDeep(3)
  await page.reload()
  await expectFront('FrmHome')
  await expect.poll(() => page.evaluate(() => history.state)).toEqual({ depth: 0 })
  await tap('进入')
  await expectFront('第 1 步')
  await browser.pressBack()
  await expectFront('FrmHome')
  await browser.pressBack()
  await expectAppLeft()
})

test('a page that fails to load or breaks says so, and can be tried again or left', async () => {
  await goDeep(1)
  // else the app helps itself
  await page.route(/index\.html/, route => route.abort())
  await tap('去取不到的')
  await inFront().getByText('页面加载失败').waitFor()
  await tap('重试')
  await expectFront('第 7 步')
  await browser.pressBack()
  await expectFront('第 1 步')
  await tap('去会出错的')
  await tap('弄坏')
  await inFront().getByText('页面出错了').waitFor()
  await tap('重试')
  await inFront().getByText('还好').waitFor()
  await tap('弄坏')
  await inFront().getByLabel('返回').click()
  await expectFront('第 1 步')
})

test('pulling the top of a page down refreshes it, but not while it is scrolled', async () => {
  await goDeep(1)
  const touches = await page.context().newCDPSession(page)
  const touch = (type: string, y?: number) =>
    touches.send('Input.dispatchTouchEvent', { type: type as 'touchMove', touchPoints: y ? [{ x: 200, y }] : [] })
  async function pullDown() {
    await touch('touchStart', 300)
    for (let y = 320; y <= 500; y += 20) await touch('touchMove', y)
    await touch('touchEnd')
  }
  const scrollTo = (top: number) =>
    inFront()
      .locator('.page-body')
      .evaluate((body, to) => (body.scrollTop = to), top)
  await scrollTo(300)
  await pullDown()
  expect(await heard()).toBe('load show')
  await scrollTo(0)
  await pullDown()
  await expect.poll(heard).toBe('load show refresh')
})

test('the keyboard takes its room from the page, and gives it back', async () => {
  await goDeep(1)
  const bottom = async () => {
    const box = await inFront().locator('.page-body').boundingBox()
    return box!.y + box!.height
  }
  const leave = (height: number) =>
    page.evaluate(seen => {
      Object.defineProperty(visualViewport, 'height', { value: seen, configurable: true })
      visualViewport!.dispatchEvent(new Event('resize'))
    }, height)
  await inFront().getByPlaceholder('写点什么').focus()
  await leave(500)
  await expect.poll(bottom).toBe(500)
  await leave(844)
  await expect.poll(bottom).toBe(844)
})
