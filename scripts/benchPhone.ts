/** A phone as the benches want it: fast 4G, a processor four times slower, and nothing of the app on it yet. */
import { createServer as http } from 'node:http'
import type { AddressInfo } from 'node:net'
import { chromium, type CDPSession, type Page } from 'playwright-core'
import { findChromium } from './browser.mjs'

/** Shows its field once so many questions in a row were answered. */
const EMPTY = `<!doctype html><meta name=viewport content="width=device-width"><title>Empty</title><script type=module>
for (let asks = Number(location.hash.slice(1)); asks; asks--) await (await fetch('/')).text()
document.body.append(document.createElement('input'))
</script>`
/** So much slower than this machine is the phone's processor. */
const SLOWER = 4
const FAST_4G = { offline: false, latency: 165, downloadThroughput: 8.1e6 / 8, uploadThroughput: 1.35e6 / 8 }

const empty = http((_, response) => response.setHeader('Content-Type', 'text/html').end(EMPTY)).listen(0)
/** What the limits are multiples of. */
export const emptyUrl = `http://localhost:${(empty.address() as AddressInfo).port}`
const browser = await chromium.launch({ executablePath: findChromium(), args: ['--no-sandbox'] })

export async function closePhones() {
  await browser.close()
  empty.close()
}

const tools = new WeakMap<Page, CDPSession>()

export async function newPhone(storage: Record<string, string> = {}) {
  const context = await browser.newContext({
    viewport: { width: 390, height: 844 },
    deviceScaleFactor: 2,
    hasTouch: true,
    isMobile: true,
  })
  const page = await context.newPage()
  // what runs this script names the functions in it by a helper, also those that are sent to the page
  await page.addInitScript('globalThis.__name = named => named')
  await page.addInitScript(items => void Object.assign(localStorage, items), storage)
  const devTools = await context.newCDPSession(page)
  tools.set(page, devTools)
  const sent = { bytes: 0, files: 0 }
  devTools.on('Network.loadingFinished', ({ encodedDataLength }) => void (sent.bytes += encodedDataLength))
  page.on('request', () => void sent.files++)
  // copying each answer for a developer takes the page's time
  await devTools.send('Network.enable', { maxTotalBufferSize: 0, maxResourceBufferSize: 0 })
  await devTools.send('Network.emulateNetworkConditions', FAST_4G)
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
  return { page, sent, close: () => context.close() }
}

/** On the way to what is measured nobody has to wait. */
export async function slowDown(page: Page, isSlow: boolean) {
  const devTools = tools.get(page)!
  const atOnce = { offline: false, latency: 0, downloadThroughput: -1, uploadThroughput: -1 }
  await devTools.send('Network.emulateNetworkConditions', isSlow ? FAST_4G : atOnce)
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: isSlow ? SLOWER : 1 })
}

/** The app once more, as on a phone that has its files and knows nothing yet. */
export async function startAnew(page: Page) {
  const { origin, href } = new URL(page.url())
  await page.goto('about:blank')
  const storageTypes = 'file_systems,indexeddb,local_storage'
  await tools.get(page)!.send('Storage.clearDataForOrigin', { origin, storageTypes })
  await page.goto(href)
}

/** How long after its start a page shows the element. */
export async function timeUntil(page: Page, element: string): Promise<number> {
  // asked anew in each frame; where it stands is known once the page is laid out
  const drawn = await page.waitForFunction(
    selector => document.querySelector(selector)?.getClientRects().length && performance.now(),
    element,
  )
  return Number(await drawn.jsonValue())
}

interface TraceEvent {
  name: string
  ts: number
  /** what the page's thread has worked until then */
  tts: number
}

/**
 * How long the page's thread works for each frame that `run` marks. Its own time is counted and not the clock's, since
 * other programs take the processor in between.
 */
export async function frameTimes(page: Page, run: () => Promise<unknown>): Promise<number[]> {
  const devTools = tools.get(page)!
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: 1 })
  await browser.startTracing(page, { categories: ['blink.user_timing'] })
  await run()
  const { traceEvents } = JSON.parse((await browser.stopTracing()).toString()) as { traceEvents: TraceEvent[] }
  await devTools.send('Emulation.setCPUThrottlingRate', { rate: SLOWER })
  const marks = traceEvents.filter(({ name }) => name === 'frame').sort((a, b) => a.ts - b.ts)
  return marks.slice(1).map(({ tts }, index) => (tts - marks[index]!.tts) / 1000)
}

/** How many frames in a hundred the phone would leave out, sixty a second. */
export function missedFrames(times: number[]): number {
  const due = times.map(time => Math.max(1, Math.ceil((time * SLOWER * 60) / 1000)))
  return 100 - (100 * times.length) / due.reduce((sum, frames) => sum + frames)
}

export function report(what: string, unit: string, limit: number, measured: number[]) {
  const sorted = measured.sort((a, b) => a - b)
  // a busy machine breaks a limit now and then, a slower app nearly always
  const broken = sorted[1]! > limit
  if (broken) process.exitCode = 1
  const median = sorted[sorted.length >> 1]!.toFixed(1).padStart(6)
  console.log(`${broken ? '✗' : '✓'} ${median} ${unit}  (limit ${limit})  ${what}`)
}
