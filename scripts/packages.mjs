import { execFileSync } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { fileURLToPath } from 'node:url'

const root = fileURLToPath(new URL('..', import.meta.url))
const packagesIn = file => JSON.parse(readFileSync(`${root}/${file}`, 'utf8')).packages

/** What npm wrote down when it last installed, against what the lock asks for; packages for other systems don't count. */
function isComplete() {
  try {
    const installed = packagesIn('node_modules/.package-lock.json')
    return Object.entries(packagesIn('package-lock.json')).every(
      ([path, { version, optional }]) => !path || optional || installed[path]?.version === version,
    )
  } catch {
    return false
  }
}

/** Works with nothing installed, so it uses Node alone. */
export function needPackages() {
  if (isComplete()) return
  console.log('Installing packages …')
  execFileSync('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'], { cwd: root, stdio: 'inherit' })
}
