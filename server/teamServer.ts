import type { Db } from './db'
import type { Pushes } from './pushes'
import type { Codes } from './codes'

/** What the features of one running server share. */
export interface TeamServer {
  db: Db
  pushes: Pushes
  codes: Codes
  /** says something to whoever started the server */
  print(line: string): void
}
