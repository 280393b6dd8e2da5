import type { TeamServer } from './teamServer'
import { breaks } from './turns'

type Printer = Pick<TeamServer, 'print'>

/** What nobody foresaw stands in the log, and costs only who met it. */
export const logFailure = ({ print }: Printer, what: string, error: unknown) =>
  print(`! ${[what, error instanceof Error ? error.stack : String(error)].filter(Boolean).join(' ')}`)

/**
 * Does its work for one record after the other. One that goes wrong leaves the others theirs, and between them everybody has
 * his answers. Tells whether it came to the end before the server did.
 */
export async function forEachAlone<Row>(
  server: TeamServer,
  rows: Row[],
  nameOf: (row: Row) => string,
  work: (row: Row) => unknown,
) {
  const pause = breaks()
  for (const row of rows) {
    if (!server.db.isOpen) return false
    try {
      await work(row)
    } catch (error) {
      logFailure(server, nameOf(row), error)
    }
    await pause()
  }
  return server.db.isOpen
}
