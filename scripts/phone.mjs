// Builds the app for phones and brings it into android/ and ios/: npm run phone [-- https://team.example]
import { execFileSync } from 'node:child_process'
import { existsSync, readFileSync, writeFileSync } from 'node:fs'
import { networkInterfaces } from 'node:os'
import { createInterface } from 'node:readline/promises'
import { fileURLToPath } from 'node:url'
import { needPackages } from './packages.mjs'

const root = fileURLToPath(new URL('..', import.meta.url))
const ROUTES = '/h5/service/'

/** Where `npm start` answers phones in the same wifi. */
function thisComputer() {
  const addresses = Object.values(networkInterfaces()).flat()
  const own = addresses.find(({ family, internal }) => family === 'IPv4' && !internal)?.address
  return `http://${own ?? 'localhost'}:${process.env.PORT ?? 8080}`
}

async function askAddress() {
  const [, , given] = process.argv
  if (given || !process.stdin.isTTY) return given
  const terminal = createInterface({ input: process.stdin, output: process.stdout })
  const answer = await terminal.question(`The team server's address (empty: this computer, ${thisComputer()}): `)
  terminal.close()
  return answer.trim()
}

/** People type the address that they know, with or without what follows it. */
function routesOf(address) {
  const url = new URL(/^https?:\/\//.test(address) ? address : `https://${address}`)
  return url.pathname.endsWith(ROUTES) ? url.href : new URL(ROUTES, url).href
}

/** Whoever can't use the app here may use it in a browser. */
function tellTeamAddress(url) {
  const path = `${root}dist-phone/static/html/webview.html`
  const page = readFileSync(path, 'utf8')
  writeFileSync(path, page.replace('团队的网址', `团队的网址：${new URL(url).origin}`))
}

/** Xcode reads no JSON, so the version stands in its project too. */
function tellXcodeVersion() {
  const { version } = JSON.parse(readFileSync(`${root}package.json`, 'utf8'))
  const path = `${root}ios/App/App.xcodeproj/project.pbxproj`
  const project = readFileSync(path, 'utf8')
  const current = project.replace(/(MARKETING_VERSION = )[^;]+/g, `$1${version}`)
  if (current !== project) writeFileSync(path, current)
}

needPackages()
const address = (await askAddress()) || thisComputer()
const serverRoot = routesOf(address)
const hasPushKeys = existsSync(`${root}android/app/google-services.json`)
const env = { ...process.env, VITE_SERVER_ROOT: serverRoot, VITE_ANDROID_PUSH: hasPushKeys ? 'yes' : '' }
const run = (...command) => execFileSync('npx', command, { cwd: root, stdio: 'inherit', env })

tellXcodeVersion()
// beside the browsers' build, which asks the server that it comes from
run('vite', 'build', '--logLevel', 'warn', '--outDir', 'dist-phone', '--emptyOutDir')
tellTeamAddress(serverRoot)
run('cap', 'sync')

console.log(`
The phone apps are ready and ask ${serverRoot}
${address === thisComputer() ? '  Start the team server there with `npm start`, and bring the phone into the same wifi.\n' : ''}
Android   npx cap open android   opens Android Studio; choose the phone and press run
iPhone    npx cap open ios       opens Xcode on a Mac with CocoaPods; choose a team under Signing, then press run
${hasPushKeys ? '' : '\nMessages reach a closed Android app only with android/app/google-services.json (docs/phones.md).\n'}`)
