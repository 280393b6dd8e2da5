import { createServer } from '.'
import { DEMO_PASSWORD, people } from './demo/people'
import { logFailure } from './failures'

const { PORT = '8080', DATA_DIR = 'data' } = process.env

const { server, url, close } = await createServer({
  port: Number(PORT),
  dataDir: DATA_DIR,
  dist: 'dist',
  print: line => console.log(line),
}).catch((error: NodeJS.ErrnoException) => {
  console.error(
    error.code === 'EADDRINUSE' ? `Port ${PORT} is taken. Choose another: PORT=8090 npm start` : error.message,
  )
  process.exit(1)
})

// what one person's call has left behind must not end everybody's day
for (const event of ['uncaughtException', 'unhandledRejection'] as const)
  process.on(event, error => logFailure({ print: console.error }, event, error))

void server.db.readAhead()

console.log(`
Vantrel: ${url}
On a desktop: ${url}static/pc.html
A page to sign in by scanning: ${new URL('/web', url).href}

Sign in with one of these numbers. The code is printed here:
${people.map(([name, phone]) => `  ${phone}  ${name}`).join('\n')}
The first two also have the password ${DEMO_PASSWORD}.
`)

let closing: Promise<void> | undefined
// A terminal sends its signal to every process at once, and npm passes it on once more.
for (const signal of ['SIGINT', 'SIGTERM'] as const)
  process.on(signal, () => (closing ??= close().then(() => process.exit())))
