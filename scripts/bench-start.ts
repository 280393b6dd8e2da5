/**
 * How long a newcomer waits for the login page, and a signed-in user for his day, on a phone that has none of the
 * app's files yet: fast 4G, a processor four times slower. The limits are multiples of what an empty page takes there.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { createServer as http } from 'node:http'
import type { AddressInfo } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { chromium } from 'playwright-core'
import { build } from 'vite'
import { createServer } from '../server'
import { personId } from '../server/demo/people'
import { newSession, signIn } from '../server/sessions'
import { findChromium } from './browser.mjs'

const RUNS = 5
const EMPTY = '<!doctype html><meta name=viewport content="width=device-width"><title>Empty</title><input>'
const FAST_4G = { offline: false, latency: 165, downloadThroughput: 8.1e6 / 8, uploadThroughput: 1.35e6 / 8 }

const folder = mkdtempSync(join(tmpdir(), 'vantrel-bench-'))
const dist = join(folder, 'dist')
await build({ logLevel: 'error', build: { outDir: dist } })
const { server, url, close } = await createServer({ dataDir: join(folder, 'data'), dist })
const empty = http((_, response) => response.setHeader('Content-Type', 'text/html').end(EMPTY)).listen(0)
const emptyUrl = `http://localhost:${(empty.address() as AddressInfo).port}`
const browser = await chromium.launch({ executablePath: findChromium(), args: ['--no-sandbox'] })

/** Opens the address on a new phone, which keeps nothing but `storage`, and waits until the element is drawn. */
async function visit(address: string, element: string, storage: Record<string, string> = {}) {
  const context = await browser.newContext({ viewport: { width: 390, height: 844 }, deviceScaleFactor: 2 })
  const page = await context.newPage()
  await page.addInitScript(items => void Object.assign(localStorage, items), storage)
  const phone = await context.newCDPSession(page)
  let bytes = 0
  phone.on('Network.loadingFinished', ({ encodedDataLength }) => void (bytes += encodedDataLength))
  await phone.send('Network.enable')
  await phone.send('Network.emulateNetworkConditions', FAST_4G)
  await phone.send('Emulation.setCPUThrottlingRate', { rate: 4 })
  await page.goto(address, { waitUntil: 'commit' })
  // asked anew in each frame; where it stands is known once the page is laid out
  const drawn = await page.waitForFunction(
    selector => document.querySelector(selector)?.getClientRects().length && performance.now(),
    element,
  )
  const time = Number(await drawn.jsonValue())
  await page.waitForLoadState('networkidle')
  const kept = await page.evaluate(() => ({ ...localStorage }))
  await context.close()
  return { time, bytes, kept }
}

const session = newSession(server, 'bench')
signIn(server, session, personId('周敏'))
const login = { 'userInfo.token': session.token, loginInfo: { idCode: personId('周敏') } }
const texts = Object.entries(login).map(([key, value]) => [key, JSON.stringify(value)])
const visitHome = (storage: Record<string, string>) => visit(url, '.schedule', storage)
const { kept } = await visitHome(Object.fromEntries(texts))

const rounds = []
for (let run = 0; run < RUNS; run++)
  rounds.push({ empty: await visit(emptyUrl, 'input'), login: await visit(url, 'input'), home: await visitHome(kept) })

await browser.close()
empty.close()
await close()
rmSync(folder, { recursive: true })

function report(what: string, unit: string, limit: number, measured: number[]) {
  const sorted = measured.sort((a, b) => a - b)
  // a busy machine breaks a limit now and then, a slower app nearly always
  const broken = sorted[1]! > limit
  if (broken) process.exitCode = 1
  const median = sorted[RUNS >> 1]!.toFixed(1).padStart(6)
  console.log(`${broken ? '✗' : '✓'} ${median} ${unit}  (limit ${limit})  ${what}`)
}

const kB = rounds.map(({ login }) => login.bytes / 1000)
const toType = rounds.map(({ empty, login }) => login.time / empty.time)
const toDay = rounds.map(({ empty, home }) => home.time / empty.time)
report('sent for the login page', 'kB', 120, kB)
report('an empty page’s time until the login page can be typed into', '× ', 2.5, toType)
report('the same until today’s schedules stand, with a stored session', '× ', 4, toDay)
