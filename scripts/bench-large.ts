/**
 * The pages that may have thousands of rows. The same person opens each in two teams: in one there are ten of everything,
 * in the other as much as in a large company. The limits are multiples of what ten rows take.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Locator, Page } from 'playwright-core'
import { build } from 'vite'
import { createServer } from '../server'
import { newSession, signIn } from '../server/sessions'
import { closePhones, newPhone, report, slowDown, startAnew, timeUntil } from './benchPhone'
import { busy, fill, large } from './largeAccount'

const ROUNDS = 3
const LIMIT = 1.5
/** Nobody sees how much sooner than this something stands. */
const AT_ONCE_MS = 100
/** So many rows fill a screen. */
const ROWS = 5

/**
 * The last visible page in the document counts as the one in front, since pages beneath it may
 * still be there.
 */
const front = (page: Page) => page.locator('[data-page]:visible').last()
const named = (page: Page, text: string) => page.getByText(text, { exact: true }).locator('visible=true').last()

interface Way {
  what: string
  /** the taps that lead there; the last one counts */
  taps: (string | ((page: Page) => Locator))[]
  /** what the page is full of then */
  rows: string
  /**
   * Replaces ROWS where fewer are enough: a single dot will do for a month.
   */
  least?: number
  /** the app starts anew before, since it asks for these only once */
  isFirst?: boolean
  /** what opens over the page or in it */
  leave?: (page: Page) => Promise<unknown>
}
const menu = (page: Page) => front(page).getByLabel('菜单', { exact: true })
const month = (page: Page) => page.locator('.days-toggle')

/**
 * They run in this order on the same two phones. A way without isFirst finds whatever the ways
 * before it have already loaded.
 */
const ways: Way[] = [
  { what: 'the partners', taps: ['我的', '通讯录'], rows: '.partner-row', isFirst: true },
  {
    what: 'whom to invite to a workspace',
    taps: ['我的', '山岚设计', '添加邀请'],
    rows: '.qn-card',
    least: 4,
    isFirst: true,
  },
  { what: 'partners to choose from', taps: ['我的', '山岚设计', '添加邀请', '通讯录'], rows: '.select-row' },
  { what: 'the members of a workspace', taps: ['我的', '山岚设计'], rows: '.member-row' },
  { what: 'the day', taps: ['我的', '概览'], rows: '.time-line' },
  { what: 'all events', taps: ['我的', '事项'], rows: '.event-row' },
  { what: 'the used space', taps: ['我的', '设置', '空间管理'], rows: '.qn-row' },
  { what: 'the to-dos', taps: ['首页', '日程', '待办'], rows: '.todo-list .event-row' },
  {
    what: 'a month',
    taps: ['首页', '日程', month],
    rows: '.calendar-day:has(.calendar-lunar) .calendar-dot[style]',
    least: 1,
    // A second tap on the toggle closes the month, else the next round's tap would close it
    // instead of opening it.
    leave: page => month(page).tap(),
  },
  { what: 'an event with files', taps: ['首页', '项目', large.files], rows: '.file-row' },
  { what: 'an event with pictures', taps: ['首页', '项目', large.pictures], rows: '.file-tile' },
  {
    what: 'the files of a project',
    taps: ['首页', '项目', large.files, menu, '查看', '项目附件'],
    rows: '.project-file',
  },
  {
    what: 'the tree of a project',
    taps: ['首页', '项目', large.tasks, menu, '查看', '项目导航'],
    rows: '.tree-event',
    leave: page => page.goBack(),
  },
  {
    what: 'what goes into a template',
    taps: ['首页', '项目', large.tasks, menu, '模版', '转为模版'],
    rows: '.save-template-item',
  },
  {
    what: 'comments',
    taps: ['首页', '项目', large.comments, page => page.locator('.comments-line button').first()],
    rows: '.comment',
  },
  {
    what: 'the members of an event',
    taps: ['首页', '项目', large.members, menu, '查看', '成员列表'],
    rows: '.people li',
  },
  {
    what: 'the same, to be managed',
    taps: ['首页', '项目', large.members, page => page.locator('.member-bar button').first()],
    rows: '.event-member',
  },
  {
    what: 'what each of them may do',
    taps: ['首页', '项目', large.members, page => page.locator('.member-bar button').first(), '权限'],
    rows: '.acl-user',
  },
  {
    what: 'whom of them a message is for',
    taps: ['首页', '项目', large.members, '对话', page => front(page).getByLabel('选人')],
    rows: '.check-member',
  },
  {
    what: 'groups that an event is sent to',
    taps: ['首页', '项目', large.members, menu, '分享', '发送消息', '工作群'],
    rows: '.inbox',
  },
  { what: 'the inbox', taps: ['首页', '消息'], rows: '.inbox', leave: page => named(page, '首页').tap() },
  { what: 'the next dates', taps: ['首页', '项目', large.members, menu, '查看', '近期日程'], rows: '.recent-title' },
]

const PATIENCE_MS = 30_000

/**
 * From the tap until rows fill the screen and nothing in sight is still to come. The page looks by itself in each frame:
 * asked from here it would answer the later the more it holds.
 */
async function timeOf(page: Page, tapped: Locator, { rows, least = ROWS }: Way) {
  // This only sets the watch and returns before the tap. The promise is left on window rather than
  // returned, since evaluate would wait for a returned one, and the tap that settles it comes
  // afterwards.
  await page.evaluate(
    ([rows, coming, least, patience]) => {
      const isShown = { visibilityProperty: true }
      const inView = (selector: string) => {
        const page = [...document.querySelectorAll('[data-page]')].filter(each => each.checkVisibility(isShown)).at(-1)
        return [...(page?.querySelectorAll(selector) ?? [])].filter(element => {
          const { top, bottom, left, right } = element.getBoundingClientRect()
          // A row needs some height and may be cut off above or below, but has to lie within the
          // screen from left to right. One with top -20 and bottom 30 counts; one that reaches
          // past innerWidth does not, as while its page is still sliding in sideways.
          const isInView = bottom > Math.max(0, top) && top < innerHeight && left >= 0 && right <= innerWidth
          return isInView && element.checkVisibility(isShown)
        })
      }
      const stood = new Promise((stands, failed) => {
        const start = () => {
          const tapped = performance.now()
          const look = () => {
            const time = performance.now() - tapped
            // Both must hold in the same frame: enough rows, and no part in sight that is still
            // coming. Otherwise it looks again in the next frame, until the patience is used up
            // and the promise fails.
            if (inView(rows).length >= least && !inView(coming).length) stands(time)
            else if (time > patience) failed(new Error(`too few of ${rows}`))
            else requestAnimationFrame(look)
          }
          requestAnimationFrame(look)
        }
        // In the capture phase on window this runs before the handlers on the elements, so their
        // work is timed too. Starting at the click leaves out the driver's own delay.
        addEventListener('click', start, { once: true, capture: true })
      })
      Object.assign(window, { stood })
    },
    [rows, '.far-part, .qn-loading', least, PATIENCE_MS] as const,
  )
  await tapped.tap()
  return Number(await page.evaluate(() => (window as unknown as { stood: Promise<number> }).stood))
}

const quiet = async (page: Page) => {
  await page.waitForLoadState('networkidle')
  await page.locator('.page-stack.moving').waitFor({ state: 'detached' })
}

async function open(page: Page, way: Way): Promise<number> {
  if (way.isFirst) {
    await startAnew(page)
    await timeUntil(page, '.schedule')
  }
  // Locators look for their element only when used, so these can be made before the pages they
  // belong to are open, and front finds whichever page is in front by then.
  const taps = way.taps.map(tap => (typeof tap === 'string' ? named(page, tap) : tap(page)))
  const last = taps.pop()!
  for (const tap of taps) {
    await tap.tap()
    await quiet(page)
  }
  // Waiting for the target first keeps its arrival out of the measured time. The slowdown covers
  // only the measured tap, not the way there or back.
  await last.waitFor()
  await slowDown(page, true)
  const time = await timeOf(page, last, way)
  await slowDown(page, false)
  await quiet(page)
  await way.leave?.(page)
  // Goes back to FrmHome or FrmMineC, from where the next way can start. Waiting until the page
  // just left is gone keeps the next look from taking it for the front one.
  for (;;) {
    await quiet(page)
    const name = await front(page).getAttribute('data-page')
    if (name === 'FrmHome' || name === 'FrmMineC') return time
    await page.goBack()
    await page.locator(`[data-page=${name}]`).waitFor({ state: 'detached' })
  }
}

const folder = mkdtempSync(join(tmpdir(), 'vantrel-bench-'))
const dist = join(folder, 'dist')
await build({ logLevel: 'error', build: { outDir: dist } })

async function startTeam(isLarge: boolean) {
  const { server, url, close } = await createServer({ dataDir: join(folder, isLarge ? 'many' : 'ten'), dist })
  fill(server, isLarge)
  const session = newSession(server, 'bench')
  signIn(server, session, busy)
  const phone = await newPhone({
    'userInfo.token': JSON.stringify(session.token),
    loginInfo: JSON.stringify({ idCode: busy }),
  })
  await slowDown(phone.page, false)
  await phone.page.goto(url)
  return { page: phone.page, close }
}

const [few, many] = [await startTeam(false), await startTeam(true)]
for (const way of ways) {
  const ratios: number[] = []
  // The two teams take turns within a round, so a machine that is slow for a while affects both
  // sides of a ratio.
  for (let round = 0; round < ROUNDS; round++) {
    const ten = await open(few.page, way)
    const all = await open(many.page, way)
    // Times below 100 ms count as 100. With 40 and 90 ms the ratio is 1, not 2.25; with 80 and 180
    // ms it is 1.8, above the limit; with 200 and 260 ms it is 1.3.
    ratios.push(Math.max(AT_ONCE_MS, all) / Math.max(AT_ONCE_MS, ten))
  }
  report(`ten rows’ time for thousands: ${way.what}`, '× ', LIMIT, ratios)
}

// The phones go before the servers they talk to, and the folder last, since it holds the build and
// both teams' data.
await closePhones()
await few.close()
await many.close()
rmSync(folder, { recursive: true })
