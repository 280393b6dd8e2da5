// The team server with the app on one port, also on a fresh clone: node scripts/start.mjs
import { execFileSync, spawn } from 'node:child_process'
import { existsSync, readdirSync, statSync } from 'node:fs'
import { join } from 'node:path'
import { fileURLToPath } from 'node:url'
import { endWithNpm } from './endWithNpm.mjs'
import { needPackages } from './packages.mjs'

const root = fileURLToPath(new URL('..', import.meta.url))
const SOURCES = [
  'src',
  'public',
  'static',
  'index.html',
  'vite.config.ts',
  'scripts/firstPage.ts',
  '.env',
  'package-lock.json',
]

function newest(path) {
  const found = statSync(path)
  if (!found.isDirectory()) return found.mtimeMs
  return Math.max(found.mtimeMs, ...readdirSync(path).map(name => newest(join(path, name))))
}

function needBuild() {
  const built = join(root, 'dist/index.html')
  if (existsSync(built) && statSync(built).mtimeMs > Math.max(...SOURCES.map(name => newest(join(root, name))))) return
  console.log('Building …')
  execFileSync('npx', ['vite', 'build', '--logLevel', 'warn'], { cwd: root, stdio: 'inherit' })
}

needPackages()
needBuild()
const server = spawn(process.execPath, ['--env-file=.env', '--import', 'tsx', 'server/main.ts'], {
  cwd: root,
  stdio: 'inherit',
})
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => server.kill(signal))
endWithNpm(() => server.kill())
server.on('exit', code => process.exit(code ?? 0))
