import type { TeamServer } from './teamServer'

type Printer = Pick<TeamServer, 'print'>

/** What nobody foresaw stands in the log, and costs only who met it. */
export const logFailure = ({ print }: Printer, what: string, error: unknown) =>
  print(`! ${[what, error instanceof Error ? error.stack : String(error)].filter(Boolean).join(' ')}`)

/** Does its work for one record after the other. One that goes wrong leaves the others theirs. */
export function forEachAlone<Row>(
  server: Printer,
  rows: Row[],
  nameOf: (row: Row) => string,
  work: (row: Row) => void,
) {
  for (const row of rows) {
    try {
      work(row)
    } catch (error) {
      logFailure(server, nameOf(row), error)
    }
  }
}
