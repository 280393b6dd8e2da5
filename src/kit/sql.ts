import type { SqlWork } from './sqlWorker'
import { openWorker } from './worker'

interface SqlDatabase {
  run<Row = Record<string, unknown>>(sql: string, values?: unknown[]): Promise<Row[]>
  close(): void
  /** and nothing of it is left on this device */
  drop(): Promise<void>
}

export const sql = {
  /** A database of this device, by its name. */
  async open(name: string): Promise<SqlDatabase> {
    const worker = new Worker(new URL('./sqlWorker.ts', import.meta.url), { type: 'module' })
    try {
      const { ask, end } = await openWorker<SqlWork>(() => worker)
      await ask('open', name)
      return {
        run: async <Row>(text: string, values?: unknown[]) => (await ask('run', text, values)) as Row[],
        close: end,
        async drop() {
          await ask('drop').catch(() => undefined)
          end()
        },
      }
    } catch (error) {
      worker.terminate()
      throw error
    }
  },
}
