import { mkdtemp, rm } from 'node:fs/promises'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { chromium, type Page } from 'playwright-core'
import { build, preview } from 'vite'
import { findChromium } from '../../scripts/browser.mjs'
import { usualArgs } from '../chromium'

declare const chrome: { tabs: { query(of: object): Promise<{ id: number }[]>; goBack(id: number): Promise<void> } }

const here = (path: string) => fileURLToPath(new URL(path, import.meta.url))

/**
 * A phone-sized browser on the shell with the test pages. Its back button is the real one: `page.goBack()` and
 * `history.back()` also reach entries that a user's press skips, because they were added without a tap.
 */
export async function openBrowser() {
  const outDir = await mkdtemp(join(tmpdir(), 'vantrel-pages-'))
  await build({ logLevel: 'error', build: { outDir, rolldownOptions: { input: here('./index.html') } } })
  const server = await preview({ logLevel: 'error', build: { outDir }, preview: { port: 0 } })
  const url = `${server.resolvedUrls!.local[0]}e2e/pages/index.html`

  const extension = here('./backButton')
  const context = await chromium.launchPersistentContext('', {
    executablePath: findChromium(),
    args: [...usualArgs, `--disable-extensions-except=${extension}`, `--load-extension=${extension}`],
    ignoreDefaultArgs: ['--disable-extensions'],
    viewport: { width: 390, height: 844 },
    hasTouch: true,
  })
  const worker = context.serviceWorkers()[0] ?? (await context.waitForEvent('serviceworker'))

  return {
    async open(): Promise<Page> {
      const page = await context.newPage()
      await page.goto('about:blank#before')
      await page.goto(url)
      return page
    },
    pressBack: (times = 1) =>
      worker.evaluate(async presses => {
        const [tab] = await chrome.tabs.query({ active: true })
        for (let press = 0; press < presses; press++) await chrome.tabs.goBack(tab!.id)
      }, times),
    async close() {
      await context.close()
      await server.close()
      await rm(outDir, { recursive: true, force: true })
    },
  }
}
