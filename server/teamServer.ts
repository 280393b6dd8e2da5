import type { Db } from './db'
import type { Pushes } from './pushes'
import type { Codes } from './codes'

/** What the features of one running server share. */
export interface TeamServer {
  db: Db
  pushes: Pushes
  codes: Codes
  /** the folder of the bytes that people have uploaded */
  files: string
  /** says something to whoever started the server */
  print(line: string): void
}
