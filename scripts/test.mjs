// Everything that must hold, on a fresh clone too: node scripts/test.mjs
import { spawnSync } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { needChromium } from './browser.mjs'
import { needPackages } from './packages.mjs'

const steps = [
  ['types', 'npm run --silent types'],
  ['lint', 'npm run --silent lint'],
  ['unit tests', 'npm run --silent unit'],
  ['build', 'npm run --silent build'],
  ['roads', 'npm run --silent roads'],
]

let passed = 0

function run([name, command], env) {
  const start = Date.now()
  process.stdout.write(`${name} … `)
  const { status, stdout, stderr } = spawnSync(command, {
    cwd: fileURLToPath(new URL('..', import.meta.url)),
    env,
    shell: true,
    encoding: 'utf8',
    maxBuffer: 1e9,
  })
  console.log(status === 0 ? `${Math.round((Date.now() - start) / 1000)} s` : 'failed')
  if (status !== 0) {
    console.log(stdout + stderr)
    process.exit(1)
  }
  // the test runner's own count
  const summary = stdout.search(/^ *Test Files /m)
  if (summary >= 0) console.log(stdout.slice(summary).trimEnd())
  passed += Number(/^ *Tests +(\d+) passed/m.exec(stdout)?.[1] ?? 0)
}

needPackages()
const env = { ...process.env, CHROMIUM: needChromium(), NO_COLOR: '1', FORCE_COLOR: undefined }
for (const step of steps) run(step, env)
console.log(`${passed} passed, 0 failed`)
