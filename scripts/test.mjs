// Everything that must hold, on a fresh clone too: node scripts/test.mjs
import { spawn } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { needChromium } from './browser.mjs'
import { needPackages } from './packages.mjs'

/** What waits for nothing goes side by side; the roads want the machine for themselves. */
const steps = [
  {
    types: 'npm run --silent types',
    lint: 'npm run --silent lint',
    build: 'npm run --silent build',
    'unit tests': 'npm run --silent unit',
  },
  { roads: 'npm run --silent roads' },
]

needPackages()
needChromium()
const env = { ...process.env, NO_COLOR: '1', FORCE_COLOR: undefined }
const cwd = fileURLToPath(new URL('..', import.meta.url))

const passedTests = output => Number(/^ *Tests .*?(\d+) passed/m.exec(output)?.[1] ?? 0)

async function run([name, command]) {
  const start = Date.now()
  const child = spawn(command, { cwd, env, shell: true, stdio: ['ignore', 'pipe', 'pipe'] })
  const said = { stdout: '', stderr: '' }
  for (const stream of ['stdout', 'stderr'])
    child[stream].setEncoding('utf8').on('data', text => void (said[stream] += text))
  const status = await new Promise(resolve => child.on('close', resolve))
  const { stdout, stderr } = said
  console.log(`${name} … ${status === 0 ? `${Math.round((Date.now() - start) / 1000)} s` : 'failed'}`)
  if (status !== 0) console.log(stdout + stderr)
  // the test runner's own count
  const summary = stdout.search(/^ *Test Files /m)
  if (status === 0 && summary >= 0) console.log(stdout.slice(summary).trimEnd())
  return { ok: status === 0, ran: passedTests(stdout) }
}

let passed = 0
for (const step of steps) {
  const results = await Promise.all(Object.entries(step).map(run))
  for (const result of results) {
    if (!result.ok) process.exit(1)
    passed += result.ran
  }
}
console.log(`${passed} passed, 0 failed`)
