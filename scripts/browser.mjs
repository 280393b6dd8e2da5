import { execFileSync, spawnSync } from 'node:child_process'
import { existsSync } from 'node:fs'

const names = ['chromium', 'chromium-browser', 'google-chrome', 'google-chrome-stable']

function onPath() {
  const found = spawnSync('sh', ['-c', names.map(name => `command -v ${name}`).join(' || ')], { encoding: 'utf8' })
  return found.stdout?.trim() || undefined
}

/** The browser for the tests: CHROMIUM, else the one on the PATH. */
export function findChromium() {
  const chosen = process.env.CHROMIUM
  if (chosen && !existsSync(chosen)) throw new Error(`CHROMIUM names no file: ${chosen}`)
  return chosen || onPath()
}

/** Without Chinese letters the pages have other measures, and a tap may meet something else. */
const knowsChinese = () => !!spawnSync('fc-list', [':lang=zh'], { encoding: 'utf8' }).stdout?.trim()

/** As root on Debian a missing browser or font is installed; elsewhere that is the user's choice. */
export function needChromium() {
  const found = findChromium()
  if (found && (knowsChinese() || process.getuid?.() !== 0 || !existsSync('/etc/debian_version'))) return found
  if (process.getuid?.() !== 0 || !existsSync('/etc/debian_version')) {
    throw new Error('The tests need Chromium. Install it, or name it: CHROMIUM=/path/to/chromium npm test')
  }
  const env = { ...process.env, DEBIAN_FRONTEND: 'noninteractive' }
  const apt = (...args) => execFileSync('apt-get', ['-qq', ...args], { stdio: ['ignore', 'ignore', 'inherit'], env })
  apt('update')
  apt('install', '-y', '--no-install-recommends', 'chromium', 'fonts-noto-cjk')
  const installed = onPath()
  if (!installed) throw new Error('apt-get installed no Chromium')
  return installed
}
