import sqlite3InitModule, { type Database } from '@sqlite.org/sqlite-wasm'
import { serve } from './worker'

/** SQLite in a thread of its own, in the browser's private files; in memory where another tab has them open. */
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

const work = {
  open,
  run: (sql: string, values?: unknown[]) =>
    database.exec({ sql, bind: values as never, rowMode: 'object', returnValue: 'resultRows' }),
  async drop() {
    database.close()
    await wipe?.()
  },
}
export type SqlWork = typeof work
serve(work)
