import { execFileSync } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { chromium, type Page } from 'playwright-core'
import { createServer } from 'vite'

declare const chrome: { tabs: { query(of: object): Promise<{ id: number }[]>; goBack(id: number): Promise<void> } }

const backButton = fileURLToPath(new URL('./backButton', import.meta.url))
const findChromium = () => execFileSync('sh', ['-c', 'command -v chromium'], { encoding: 'utf8' }).trim()

/**
 * A phone-sized browser on the shell with the test pages. Its back button is the real one: `page.goBack()` and
 * `history.back()` also reach entries that a user's press skips, because they were added without a tap.
 */
export async function openBrowser() {
  const server = await createServer({ server: { port: 0, hmr: false }, logLevel: 'error' })
  await server.listen()
  const url = `${server.resolvedUrls!.local[0]}e2e/pages/index.html`
  const context = await chromium.launchPersistentContext('', {
    executablePath: process.env.CHROMIUM || findChromium(),
    args: ['--no-sandbox', `--disable-extensions-except=${backButton}`, `--load-extension=${backButton}`],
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
      await page.getByText('进入').waitFor()
      return page
    },
    pressBack: (times = 1) =>
      worker.evaluate(async presses => {
        const [tab] = await chrome.tabs.query({ active: true })
        for (let press = 0; press < presses; press++) await chrome.tabs.goBack(tab.id)
      }, times),
    async close() {
      await context.close()
      await server.close()
    },
  }
}
