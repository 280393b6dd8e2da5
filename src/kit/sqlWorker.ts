import sqlite3InitModule, { type Database } from '@sqlite.org/sqlite-wasm'

/** SQLite in a thread of its own, in the browser's private files; in memory where another tab has them open. */
export type SqlRequest = { id: number } & ({ open: string } | { sql: string; values?: unknown[] } | { drop: true })
export interface SqlAnswer {
  id: number
  rows?: Record<string, unknown>[]
  error?: string
}

let database: Database
let wipe: (() => Promise<unknown>) | undefined

/** A page that is loaded anew finds its former self still there for a moment. */
const LONGEST_WAIT_MS = 1000

/**
 * Rejects while another tab has the files. The lock goes with this thread. Without it SQLite would find the files taken
 * and try to remove them.
 */
const lock = (name: string) =>
  new Promise<void>((locked, taken) => {
    const held = () => new Promise(() => locked())
    navigator.locks.request(name, { signal: AbortSignal.timeout(LONGEST_WAIT_MS) }, held).catch(taken)
  })

async function open(name: string) {
  const sqlite = await sqlite3InitModule()
  try {
    await lock(name)
    const pool = await sqlite.installOpfsSAHPoolVfs({ name, directory: `/${name}` })
    database = new pool.OpfsSAHPoolDb(`/${name}.db`)
    wipe = () => pool.removeVfs()
  } catch {
    database = new sqlite.oo1.DB(':memory:')
  }
}

async function answer(request: SqlRequest): Promise<SqlAnswer['rows']> {
  if ('open' in request) return void (await open(request.open))
  if ('drop' in request) {
    database.close()
    return void (await wipe?.())
  }
  return database.exec({
    sql: request.sql,
    bind: request.values as never,
    rowMode: 'object',
    returnValue: 'resultRows',
  })
}

let last: Promise<unknown> = Promise.resolve()
onmessage = ({ data }: MessageEvent<SqlRequest>) => {
  last = last.then(async () => {
    const { id } = data
    try {
      postMessage({ id, rows: await answer(data) } satisfies SqlAnswer)
    } catch (error) {
      postMessage({ id, error: String(error) } satisfies SqlAnswer)
    }
  })
}
