import type { Attachment } from '../../../src/model/events'
import { triggers, tables } from '../../db'
import { publicName } from '../../previews'
import type { StoredFile } from '../../storage'
import type { TeamServer } from '../../teamServer'
import { FILES, withAddresses } from './addresses'

// Files are named in records of many kinds, as part of their JSON or by an address. Whatever goes may have been the last
// that named one.
tables('CREATE TABLE IF NOT EXISTS filesLeft (one INTEGER PRIMARY KEY)')
triggers(
  Object.entries({ events: 'more', contentLinks: 'data', listItems: 'data', comments: 'data', noticeContents: 'data' })
    .map(
      ([table, column]) => `
        CREATE TRIGGER IF NOT EXISTS ${table}_leave_files AFTER DELETE ON ${table}
        WHEN instr(OLD.${column}, '"attachments":[{')
        BEGIN INSERT OR IGNORE INTO filesLeft VALUES (1); END;`,
    )
    .join(''),
)

/** These name files without showing them to anybody. */
const OWN_RECORDS = new Set(['storedFiles', 'answeredCalls'])

/** Each text that may name a file, with where it stands. */
function* textsWithFiles({ db }: TeamServer) {
  for (const { name: table } of db.all<{ name: string }>("SELECT name FROM sqlite_master WHERE type = 'table'")) {
    if (OWN_RECORDS.has(table)) continue
    for (const { name, type } of db.all<{ name: string; type: string }>(`PRAGMA table_info(${table})`)) {
      if (type !== 'TEXT') continue
      const rows = db.all<{ text: string }>(
        `SELECT DISTINCT ${name} AS text FROM ${table} WHERE instr(${name}, '${FILES}') OR instr(${name}, '"key')`,
      )
      for (const { text } of rows) yield { table, column: name, text }
    }
  }
}

/** also in JSON that is a text of other JSON */
const NAMES = /"key\\*":\\*"([\w-]+)|\/files\/([\w-]+)/g

/** What no record names any more is served no longer, and its bytes go with the next clearing. */
export function forgetUnnamed(server: TeamServer) {
  const named = new Set<string>()
  for (const { text } of textsWithFiles(server))
    for (const [, key, address] of text.matchAll(NAMES)) named.add(key ?? address!)
  const placed = server.db.all<StoredFile>(
    'SELECT * FROM storedFiles WHERE content IS NOT NULL AND cached = 0 AND waitsSince IS NULL',
  )
  for (const { key } of placed)
    if (!named.has(key) && !named.has(publicName(key)))
      server.db.run('UPDATE storedFiles SET size = NULL, waitsSince = 0 WHERE key = ?', key)
}

/** The same after events and contents went, whoever removed them. */
export function forgetLeft(server: TeamServer) {
  if (server.db.run('DELETE FROM filesLeft')) forgetUnnamed(server)
}

/** Records from before there were previews told everybody the address of the file itself. */
export function nameOlderFiles(server: TeamServer) {
  const { db } = server
  const older = db.all<StoredFile>('SELECT * FROM storedFiles WHERE publicName IS NULL')
  if (!older.length) return
  const byKey = new Map(older.map(file => [file.key, file]))
  const renewed = (_name: string, value: unknown) => {
    const file = value as Attachment | null
    const stored = file && typeof file === 'object' && file.filename ? byKey.get(file.key ?? '') : undefined
    return stored ? withAddresses(file!, stored) : value
  }
  db.transaction(() => {
    for (const { table, column, text } of [...textsWithFiles(server)]) {
      if (!/^[[{]/.test(text)) continue
      const now = JSON.stringify(JSON.parse(text, renewed))
      if (now !== text) db.run(`UPDATE ${table} SET ${column} = ? WHERE ${column} = ?`, now, text)
    }
    for (const { key } of older) db.run('UPDATE storedFiles SET publicName = ? WHERE key = ?', publicName(key), key)
  })
}
