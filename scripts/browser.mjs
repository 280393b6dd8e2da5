import { spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']
const shells = ['chromium-headless-shell', 'chrome-headless-shell']

function onPath(names) {
  const found = spawnSync('sh', ['-c', names.map(name => `command -v ${name}`).join(' || ')], { encoding: 'utf8' })
  return found.stdout?.trim() || undefined
}

/** The browser for the tests: CHROMIUM, else the one on the PATH. */
export function findChromium() {
  const chosen = process.env.CHROMIUM
  if (chosen && !existsSync(chosen)) throw new Error(`CHROMIUM names no file: ${chosen}`)
  return chosen || onPath(names)
}

/** The same without what stands around a page, which costs a quarter of the processor's time, where there is one. */
export const findShell = () => (process.env.CHROMIUM ? undefined : onPath(shells)) ?? findChromium()

/** Without Chinese letters the pages have other measures, and a tap may meet something else. */
const knowsChinese = () => !!spawnSync('fc-list', [':lang=zh'], { encoding: 'utf8' }).stdout?.trim()

/** As root on Debian what is missing is installed; elsewhere that is the user's choice. */
export function needChromium() {
  if (process.getuid?.() === 0 && existsSync('/etc/debian_version')) {
    const missing = []
    if (!findChromium()) missing.push('chromium')
    if (!process.env.CHROMIUM && !onPath(shells)) missing.push('chromium-headless-shell')
    if (!knowsChinese()) missing.push('fonts-noto-cjk')
    const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
    const apt = (...args) => spawnSync('apt-get', ['-qq', ...args], { stdio: ['ignore', 'ignore', 'inherit'], env })
    if (missing.length) apt('update')
    // one by one, since not every release has them all
    for (const name of missing) apt('install', '-y', '--no-install-recommends', name)
  }
  if (!findChromium())
    throw new Error('The tests need Chromium. Install it, or name it: CHROMIUM=/path/to/chromium npm test')
}
