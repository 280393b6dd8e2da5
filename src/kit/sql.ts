import { inTime } from './inTime'
import type { SqlAnswer, SqlRequest } from './sqlWorker'

export interface SqlDatabase {
  run<Row = Record<string, unknown>>(sql: string, values?: unknown[]): Promise<Row[]>
  close(): void
  /** and nothing of it is left on this device */
  drop(): Promise<void>
}

type Question = SqlRequest extends infer One ? (One extends { id: number } ? Omit<One, 'id'> : never) : never

export const sql = {
  /** A database of this device, by its name. */
  async open(name: string): Promise<SqlDatabase> {
    const worker = new Worker(new URL('./sqlWorker.ts', import.meta.url), { type: 'module' })
    const waiting = new Map<number, (answer: SqlAnswer) => void>()
    worker.onmessage = ({ data }: MessageEvent<SqlAnswer>) => {
      waiting.get(data.id)?.(data)
      waiting.delete(data.id)
    }
    let broken: string | undefined
    // its file or the database's own may not have come; then nobody would ever answer
    worker.onerror = ({ message }) => {
      broken = message || 'no worker'
      for (const [id, hear] of waiting) hear({ id, error: broken })
      waiting.clear()
    }
    let count = 0
    const ask = (question: Question) =>
      new Promise<SqlAnswer['rows']>((done, failed) => {
        if (broken) return failed(new Error(broken))
        const id = ++count
        waiting.set(id, ({ rows, error }) => (error ? failed(new Error(error)) : done(rows)))
        worker.postMessage({ ...question, id })
      })
    await inTime(ask({ open: name })).catch(error => {
      worker.terminate()
      throw error
    })
    return {
      run: async <Row>(text: string, values?: unknown[]) => ((await ask({ sql: text, values })) ?? []) as Row[],
      close: () => worker.terminate(),
      async drop() {
        await ask({ drop: true }).catch(() => undefined)
        worker.terminate()
      },
    }
  },
}
