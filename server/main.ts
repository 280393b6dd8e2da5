import { createServer } from '.'
import { DEMO_PASSWORD, people } from './demo/people'

const { PORT = '8080', DATA_DIR = 'data' } = process.env

const { url, close } = await createServer({
  port: Number(PORT),
  dataDir: DATA_DIR,
  dist: 'dist',
  print: line => console.log(line),
})

console.log(`
Vantrel: ${url}

Sign in with one of these numbers. The code is printed here:
${people.map(([name, phone]) => `  ${phone}  ${name}`).join('\n')}
The first two also have the password ${DEMO_PASSWORD}.
`)

for (const signal of ['SIGINT', 'SIGTERM'] as const) process.once(signal, () => void close().then(() => process.exit()))
