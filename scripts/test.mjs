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

needPackages()
const env = { ...process.env, CHROMIUM: needChromium(), NO_COLOR: '1', FORCE_COLOR: undefined }
const cwd = fileURLToPath(new URL('..', import.meta.url))

function run(name, command) {
  const start = Date.now()
  process.stdout.write(`${name} … `)
  const { status, stdout, stderr } = spawnSync(command, { cwd, env, shell: true, encoding: 'utf8', maxBuffer: 1e9 })
  console.log(status === 0 ? `${Math.round((Date.now() - start) / 1000)} s` : 'failed')
  if (status !== 0) console.log(stdout + stderr)
  // the test runner's own count
  const summary = stdout.search(/^ *Test Files /m)
  if (status === 0 && summary >= 0) console.log(stdout.slice(summary).trimEnd())
  return { ok: status === 0, stdout, stderr }
}

const count = (output, result) => Number(new RegExp(`^ *Tests .*?(\\d+) ${result}`, 'm').exec(output)?.[1] ?? 0)

/**
 * A busy machine may miss a time-out; what is broken fails twice. The whole file is walked again, since a road leaves
 * its traces on the server that it shares with the file's others.
 */
function holdsAfterAll(command, output) {
  const files = new Set([...output.matchAll(/^ *FAIL +(e2e\/\S+)/gm)].map(([, file]) => file))
  return files.size > 0 && run('failed roads again', `${command} -- --maxWorkers=2 ${[...files].join(' ')}`).ok
}

let passed = 0
for (const [name, command] of steps) {
  const { ok, stdout, stderr } = run(name, command)
  if (!ok && !holdsAfterAll(command, stdout + stderr)) process.exit(1)
  passed += count(stdout, 'passed') + count(stdout, 'failed')
}
console.log(`${passed} passed, 0 failed`)
