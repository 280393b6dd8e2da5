// How quick the parts are on this machine, as medians: npm run bench [part]
import { spawnSync } from 'node:child_process'
import { readdirSync } from 'node:fs'
import { availableParallelism, loadavg } from 'node:os'
import { fileURLToPath } from 'node:url'
import { needPackages } from './packages.mjs'

needPackages()
const [part = ''] = process.argv.slice(2)
/**
 * Only names with the hyphen count, so the helper `benchPhone.ts` isn't run as a bench. Without an
 * argument `part` is empty, which each name includes.
 */
const parts = readdirSync(fileURLToPath(new URL('.', import.meta.url))).filter(name => /^bench-.*\.ts$/.test(name))
let failed = false
for (const name of parts.filter(name => name.includes(part))) {
  const args = ['--env-file=.env', '--import', 'tsx', `scripts/${name}`]
  const { status } = spawnSync(process.execPath, args, {
    cwd: fileURLToPath(new URL('..', import.meta.url)),
    stdio: 'inherit',
  })
  // A child ended by a signal has the status null and counts as failed too. The other benches
  // still run.
  failed ||= status !== 0
}
/**
 * The first of the three averages, that of the last minute.
 */
const [busy] = loadavg()
console.log(`${busy.toFixed(0)} programs at a time wanted one of the ${availableParallelism()} processors`)
process.exitCode = failed ? 1 : 0
