import { createHash } from 'node:crypto'
import { mkdirSync, realpathSync, rmSync } from 'node:fs'
import { connect, createServer, type Server } from 'node:net'
import { tmpdir } from 'node:os'
import { join } from 'node:path'

const addressOf = (folder: string) => {
  const name = `vantrel-${createHash('sha256').update(folder).digest('hex').slice(0, 16)}`
  return process.platform === 'win32' ? `\\\\.\\pipe\\${name}` : join(tmpdir(), `${name}.sock`)
}

const listen = (address: string) =>
  new Promise<Server | undefined>((done, fail) => {
    const server = createServer(client => client.end())
    server.once('error', (error: NodeJS.ErrnoException) =>
      error.code === 'EADDRINUSE' ? done(undefined) : fail(error),
    )
    server.listen(address, () => done(server.unref()))
  })

const answers = (address: string) =>
  new Promise<boolean>(done => {
    const client = connect(address, () => done(true))
    client.on('error', () => done(false))
    client.unref()
  })

/**
 * Takes a data folder for this server alone; two on the same records would destroy them. The database's own lock
 * outlives a killed server and so tells nothing, while a socket is dead when its process is.
 */
export async function holdFolder(folder: string): Promise<() => Promise<void>> {
  mkdirSync(folder, { recursive: true })
  const address = addressOf(realpathSync(folder))
  let held = await listen(address)
  if (!held && !(await answers(address))) {
    rmSync(address, { force: true })
    held = await listen(address)
  }
  if (!held) throw new Error(`Another team server is using ${folder}. Stop it, or choose another DATA_DIR.`)
  return () => new Promise(done => held.close(() => done()))
}
