// The app with hot reload beside the team server: node scripts/dev.mjs
import { spawn } from 'node:child_process'
import { fileURLToPath } from 'node:url'
import { endWithNpm } from './endWithNpm.mjs'
import { needPackages } from './packages.mjs'

needPackages()
/**
 * Loaded only now, since a static import would be resolved before `needPackages` had installed
 * anything.
 */
const { createServer } = await import('vite')

const root = fileURLToPath(new URL('..', import.meta.url))
const appPort = Number(process.env.PORT ?? 8080)
/**
 * With no PORT the app is at 8080 and the team server at 8081.
 */
const teamPort = appPort + 1

const team = spawn(process.execPath, ['--env-file=.env', '--watch', '--import', 'tsx', 'server/main.ts'], {
  cwd: root,
  stdio: 'inherit',
  env: { ...process.env, PORT: String(teamPort) },
})
/**
 * Browsers ask the app's port alone, and these paths are passed on, for `/h5/service` web sockets
 * too.
 */
const target = `http://localhost:${teamPort}`
const app = await createServer({
  root,
  server: {
    port: appPort,
    proxy: {
      '/h5/service': { target, ws: true },
      '/h5/ai': target,
      '/higress': target,
      '/kelbo-webdesktop': target,
      '/kelbo/h5/static/qrcode.png': target,
    },
  },
})
await app.listen()
app.printUrls()

function stop() {
  // The team server is a process of its own and is ended separately.
  team.kill()
  void app.close().then(() => process.exit())
}
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, stop)
endWithNpm(stop)
