// A cold start on a slow phone, against an empty page: the processor four times slower, fast 4G.
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer as http } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium, type Browser } from 'playwright-core'
import { createServer } from '../server'
import { newSession, signIn } from '../server/sessions'
import { personId } from '../server/demo/people'
import { findChromium } from './browser.mjs'

const RUNS = 5
const PROJECT = '秋季新品发布会'
const EMPTY = '<!doctype html><meta name=viewport content="width=device-width"><title>Empty</title><input>'
const network = { offline: false, latency: 165, downloadThroughput: 8.1e6 / 8, uploadThroughput: 1.35e6 / 8 }

const dataDir = mkdtempSync(join(tmpdir(), 'vantrel-bench-'))
const { server, url, close } = await createServer({ dataDir, dist: 'dist' })
const session = newSession(server, 'bench')
signIn(server, session, personId('周敏'))

const empty = http((_, response) => response.setHeader('Content-Type', 'text/html').end(EMPTY)).listen(0)
const emptyPage = `http://localhost:${(empty.address() as AddressInfo).port}`

/** Milliseconds until the element can be seen, on a browser that has never been here. */
async function coldStart(browser: Browser, address: string, selector: string, storage: Record<string, string> = {}) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, deviceScaleFactor: 2 })
  await context.addInitScript(items => {
    for (const [key, value] of Object.entries(items)) localStorage.setItem(key, value)
  }, storage)
  const page = await context.newPage()
  const phone = await context.newCDPSession(page)
  await phone.send('Network.enable')
  await phone.send('Network.emulateNetworkConditions', network)
  await phone.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  const start = performance.now()
  await page.goto(address, { waitUntil: 'commit' })
  await page.locator(selector).first().waitFor()
  const time = performance.now() - start
  await context.close()
  return time
}

const median = (values: number[]) => values.sort((a, b) => a - b)[values.length >> 1]!

const browser = await chromium.launch({ executablePath: findChromium(), args: ['--no-sandbox'] })

/** What the phone kept of the last visit. */
async function lastVisit() {
  const page = await browser.newPage()
  await page.addInitScript(token => localStorage.setItem('userInfo.token', JSON.stringify(token)), session.token)
  await page.addInitScript(idCode => localStorage.setItem('loginInfo', JSON.stringify({ idCode })), personId('周敏'))
  await page.goto(url)
  await page.getByText(PROJECT).waitFor()
  await page.waitForLoadState('networkidle')
  const kept = await page.evaluate(() => ({ ...localStorage }) as Record<string, string>)
  await page.close()
  return kept
}
const stored = await lastVisit()

const times: Record<'empty' | 'login' | 'home', number[]> = { empty: [], login: [], home: [] }
for (let run = 0; run <= RUNS; run++) {
  const round = {
    empty: await coldStart(browser, emptyPage, 'input'),
    login: await coldStart(browser, url, 'input[type=tel]'),
    home: await coldStart(browser, url, `text=${PROJECT}`, stored),
  }
  // the first round only warms the machine up
  if (run) for (const [name, time] of Object.entries(round)) times[name as keyof typeof times].push(time)
}
await browser.close()

let failed = false
function compare(what: string, measured: number[], limit: number) {
  const ratio = median(measured.map((time, run) => time / times.empty[run]!))
  failed ||= ratio > limit
  console.log(`${ratio > limit ? '✗' : '✓'} ${ratio.toFixed(1).padStart(6)} ×   (limit ${limit})  ${what}`)
}
console.log(
  `  ${median([...times.empty])
    .toFixed(0)
    .padStart(6)} ms              an empty page`,
)
compare('the login page can be typed into', times.login, 2.5)
compare('the projects stand, with a stored session', times.home, 4)

empty.close()
await close()
rmSync(dataDir, { recursive: true })
process.exitCode = failed ? 1 : 0
