/**
 * How long a newcomer waits for the login page, and a signed-in user for his day, on a phone that has none of the
 * app's files yet: fast 4G, a processor four times slower. The limits are multiples of what an empty page takes there.
 */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { build } from 'vite'
import { createServer } from '../server'
import { personId } from '../server/demo/people'
import { newSession, signIn } from '../server/sessions'
import { closePhones, emptyUrl, newPhone, report, timeUntil } from './benchPhone'

const RUNS = 5

const folder = mkdtempSync(join(tmpdir(), 'vantrel-bench-'))
const dist = join(folder, 'dist')
await build({ logLevel: 'error', build: { outDir: dist } })
const { server, url, close } = await createServer({ dataDir: join(folder, 'data'), dist })

/** Opens the address on a new phone, which keeps nothing but `storage`, and waits until the element is drawn. */
async function visit(address: string, element: string, storage: Record<string, string> = {}) {
  const { page, sent, close } = await newPhone(storage)
  await page.goto(address, { waitUntil: 'commit' })
  const time = await timeUntil(page, element)
  await page.waitForLoadState('networkidle')
  const kept = await page.evaluate(() => ({ ...localStorage }))
  await close()
  return { time, bytes: sent.bytes, kept }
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

await closePhones()
await close()
rmSync(folder, { recursive: true })

const kB = rounds.map(({ login }) => login.bytes / 1000)
const toType = rounds.map(({ empty, login }) => login.time / empty.time)
const toDay = rounds.map(({ empty, home }) => home.time / empty.time)
report('sent for the login page', 'kB', 100, kB)
report('an empty page’s time until the login page can be typed into', '× ', 2.5, toType)
report('the same until today’s schedules stand, with a stored session', '× ', 4, toDay)
