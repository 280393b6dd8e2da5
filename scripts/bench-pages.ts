/**
 * How long somebody waits for what he opens all day: an event, a room, his contacts, and very large events. Each phone
 * has his session and stands on the home page when it is tapped. The limits are multiples of what a bare page takes: for
 * what is opened first, one that asks as many questions in a row, since a quick machine only shortens the work between.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import type { Page } from 'playwright-core'
import { build } from 'vite'
import { createServer } from '../server'
import { personId, workspaceId } from '../server/demo/people'
import { addContent, addEvent, addItem, setMember } from '../server/features/events/write'
import { addPartners } from '../server/features/people/partners'
import { newSession, signIn } from '../server/sessions'
import { ContentClass, EventClass } from '../src/model/eventClasses'
import { richOf } from '../src/model/richText'
import { closePhones, emptyUrl, frameTimes, missedFrames, newPhone, report, timeUntil } from './benchPhone'

const RUNS = 3

const folder = mkdtempSync(join(tmpdir(), 'vantrel-bench-'))
const dist = join(folder, 'dist')
await build({ logLevel: 'error', build: { outDir: dist } })
const { server, url, close } = await createServer({ dataDir: join(folder, 'data'), dist })

const creator = personId('孙浩然')
const text = richOf('第一版方案已经发给客户，等回复后再定材料和进场时间。'.repeat(4))
const common = { creator, tenant: workspaceId('山岚设计'), more: { text } }

function addList(event: string, tasks: number) {
  const list = addContent(server, { event, creator, title: '任务', kind: ContentClass.SubEventList }).content
  for (let n = 0; n < tasks; n++) {
    const task = addEvent(server, { ...common, purpose: EventClass.Task, title: `任务 ${n}` })
    addItem(server, { list, kind: ContentClass.SubEventItem, creator, event: task.idCode })
  }
}
/** Texts and lists by turns. */
function addProject(title: string, contents: number, tasks: number) {
  const { idCode: event } = addEvent(server, { ...common, purpose: EventClass.Project, title })
  setMember(server, event, creator, { owner: 1 })
  for (let n = 0; n < contents; n++)
    if (n % 2) addList(event, tasks)
    else addContent(server, { event, creator, title: `内容 ${n}`, kind: ContentClass.Result, data: { text } })
  return title
}
const [long, large, small] = server.db.transaction(() => [
  addProject('一千项任务', 2, 1000),
  addProject('三百项内容', 300, 3),
  // the latest stands first in the list, where people tap most
  addProject('十项内容', 10, 3),
])

for (const name of ['周敏', '李晓明', '何佳怡'] as const) addPartners(server, creator, personId(name))

const session = newSession(server, 'bench')
signIn(server, session, creator)
const kept = {
  'userInfo.token': JSON.stringify(session.token),
  loginInfo: JSON.stringify({ idCode: creator }),
}

const row = (page: Page, title: string) => page.getByText(title, { exact: true }).locator('visible=true').last()

async function start(page: Page, tab: string, title: string) {
  await page.goto(url, { waitUntil: 'commit' })
  await row(page, tab).tap()
  await row(page, title).waitFor()
  await page.waitForLoadState('networkidle')
}

/** A phone on the tab where the row stands. One whose user saves data gets nothing ahead. */
async function atTab(tab: string, title: string, savesData: boolean) {
  const phone = await newPhone(kept)
  const { page } = phone
  if (savesData)
    await page.addInitScript(() => Object.defineProperty(navigator, 'connection', { value: { saveData: true } }))
  await start(page, tab, title)
  return phone
}

/** From the tap until the page stands, nothing in view is still arriving, and lists have their lines. */
async function open(page: Page, title: string, part: string): Promise<number> {
  await page.evaluate(() => {
    Object.assign(window, { tapped: 0 })
    addEventListener('click', () => Object.assign(window, { tapped: performance.now() }), {
      once: true,
      capture: true,
    })
  })
  // asked from before the tap, since the phone reads what the browser's driver asks with as slowly as the app
  const standing = page.waitForFunction(part => {
    const { tapped } = window as unknown as { tapped: number }
    if (!tapped) return
    const inView = (selector: string) =>
      [...document.querySelectorAll(selector)].filter(element => {
        const { top, height } = element.getBoundingClientRect()
        return height && top < innerHeight
      })
    const parts = inView(part)
    const isArriving = (element: Element) =>
      element.matches('.content-arriving') || (element.querySelector('.tasks') && !element.querySelector('.task'))
    const stands = parts.length && !parts.some(isArriving) && !inView('.page-body .far-part').length
    return stands && performance.now() - tapped
  }, part)
  await row(page, title).tap()
  return Number(await (await standing).jsonValue())
}

const EVENT = '[data-page=FrmEventDetail] .content-frame'

async function back(page: Page) {
  await page.waitForLoadState('networkidle')
  // a copy is stored once its page has gone quiet
  await page.waitForTimeout(1500)
  await page.goBack()
  await page.locator('[data-page=FrmEventDetail]').waitFor({ state: 'detached' })
}

async function bareTime(questions = 0) {
  const { page, close } = await newPhone()
  await page.goto(`${emptyUrl}#${questions}`, { waitUntil: 'commit' })
  const time = await timeUntil(page, 'input')
  await close()
  return time
}

/**
 * Opened for the first time: how many times longer than a bare page that asks as many questions in a row, and how much
 * had to be fetched for it.
 */
async function first(tab: string, title: string, part: string, questions: number) {
  const { page, sent, close } = await atTab(tab, title, true)
  const before = sent.files
  const time = await open(page, title, part)
  await page.waitForLoadState('networkidle')
  await close()
  return { times: time / (await bareTime(questions)), files: sent.files - before }
}

/** Nothing in view is a mere place any more. */
const standsStill = () =>
  ![...document.querySelectorAll('[data-page=FrmEventDetail] .far-part')].some(place => {
    const { top, bottom, height } = place.getBoundingClientRect()
    return height && bottom > 0 && top < innerHeight
  })

/** As fast as a finger that looks for something, and as one that reads. */
const SPEEDS = [25, 10]
const FRAMES = 180
/** Whoever has found his place looks at it before he reads on. */
const LOOKS_MS = 1500

/** How many frames in a hundred the phone leaves out while a finger scrolls, and how much there is to draw. */
async function scroll(page: Page) {
  const missed: number[] = []
  for (const step of SPEEDS) {
    const times = await frameTimes(page, async () => {
      await page.evaluate(
        async ([step, frames]) => {
          const body = document.querySelector('[data-page=FrmEventDetail] .page-body')!
          // the page's clock goes by its frames, else a busy machine would make the finger slower
          const { now } = performance
          const start = performance.now()
          let n = 0
          performance.now = () => start + (n * 1000) / 60
          for (; n < frames!; n++) {
            await new Promise(requestAnimationFrame)
            performance.mark('frame')
            body.scrollTop += step!
          }
          performance.now = now
        },
        [step, FRAMES],
      )
    })
    missed.push(missedFrames(times))
    await page.waitForFunction(standsStill)
    await page.waitForTimeout(LOOKS_MS)
  }
  const elements = await page.locator('[data-page=FrmEventDetail] .page-body *').count()
  return { missed: missed[0]!, missedReading: missed[1]!, elements }
}

/** A second opening, with the copy of the first. */
async function again(page: Page, title: string) {
  await open(page, title, EVENT)
  await back(page)
  const time = await open(page, title, EVENT)
  await page.waitForLoadState('networkidle')
  const scrolled = await scroll(page)
  await back(page)
  return { time, ...scrolled }
}

async function round() {
  const empty = await bareTime()
  // how it is shown, the page's files, the event, its contents
  const event = await first('项目', small!, EVENT, 4)
  const room = await first('消息', '城南门店翻新', '[data-page=FrmMessageRoom] .message-text', 3)
  const contacts = await first('我的', '通讯录', '[data-page=FrmFriends] .partner-row', 2)
  const { page, close } = await atTab('项目', small!, false)
  // from the third start on, browsers have the compiled code of what ran before, as on every phone after its first day
  for (let starts = 1; starts < 3; starts++) {
    await open(page, large!, EVENT)
    await back(page)
    await start(page, '项目', small!)
  }
  await page.waitForTimeout(10_000)
  const ahead = await open(page, small!, EVENT)
  await back(page)
  const [ten, hundreds, thousand] = [await again(page, small!), await again(page, large!), await again(page, long!)]
  await close()
  return { empty, event, room, contacts, ahead, ten, hundreds, thousand }
}

const rounds: Awaited<ReturnType<typeof round>>[] = []
for (let run = 0; run < RUNS; run++) rounds.push(await round())
await closePhones()
await close()
rmSync(folder, { recursive: true })

type Round = (typeof rounds)[number]
const rows: [what: string, unit: string, limit: number, measure: (round: Round) => number][] = [
  [
    'a bare page’s time with as many questions until an event stands that is opened first',
    '× ',
    1.5,
    r => r.event.times,
  ],
  ['fetched for it', 'requests', 30, r => r.event.files],
  ['the same for a room', '× ', 1.5, r => r.room.times],
  ['fetched for it', 'requests', 25, r => r.room.files],
  ['the same for the contacts', '× ', 1.5, r => r.contacts.times],
  ['fetched for them', 'requests', 25, r => r.contacts.files],
  [
    'a second opening’s time for a first one, ten seconds after the home page stood',
    '× ',
    1.2,
    r => r.ahead / r.ten.time,
  ],
  ['an empty page’s time until an event stands that was open before', '× ', 1.5, r => r.ten.time / r.empty],
  ['that event’s time for one with 300 contents', '× ', 1.3, r => r.hundreds.time / r.ten.time],
  ['frames missed while it is scrolled fast', '% ', 15, r => r.hundreds.missed],
  ['the same as slowly as somebody reads', '% ', 15, r => r.hundreds.missedReading],
  ['drawn of it', 'elements', 3000, r => r.hundreds.elements],
  ['that event’s time for one with 1,000 tasks in a list', '× ', 1.3, r => r.thousand.time / r.ten.time],
  ['frames missed while it is scrolled fast', '% ', 15, r => r.thousand.missed],
  ['the same as slowly as somebody reads', '% ', 15, r => r.thousand.missedReading],
  ['drawn of it', 'elements', 3000, r => r.thousand.elements],
]
for (const [what, unit, limit, measure] of rows) report(what, unit, limit, rounds.map(measure))
