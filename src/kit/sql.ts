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
    let count = 0
    const ask = (question: Question) =>
      new Promise<SqlAnswer['rows']>((done, failed) => {
        const id = ++count
        waiting.set(id, ({ rows, error }) => (error ? failed(new Error(error)) : done(rows)))
        worker.postMessage({ ...question, id })
      })
    await ask({ open: name })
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
