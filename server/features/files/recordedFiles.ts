import type { Attachment } from '../../../src/model/events'
import { publicName, removeBytes } from '../../previews'
import { addressOf, type StoredFile } from '../../storage'
import type { TeamServer } from '../../teamServer'
import { FILES, withAddresses } from './addresses'

// Files are named in records of many kinds, as part of their JSON or by an address. Whatever goes may have been the last
// that named one.

/** These name files without showing them to anybody. */
const OWN_RECORDS = new Set(['storedFiles', 'answeredCalls', 'filePlaces'])

/** Each text that may name a file, with where it stands. */
function* textsWithFiles({ db }: TeamServer, signs = [FILES, '"key']) {
  for (const { name: table } of db.all<{ name: string }>("SELECT name FROM sqlite_master WHERE type = 'table'")) {
    if (OWN_RECORDS.has(table)) continue
    const columns = db
      .all<{ name: string; type: string }>(`PRAGMA table_info(${table})`)
      .flatMap(({ name, type }) => (type === 'TEXT' ? name : []))
    if (!columns.length) continue
    const names = (column: string) => signs.map((_, index) => `instr(${column}, ?${index + 1})`).join(' OR ')
    const rows = db.all<Record<string, string | null>>(
      `SELECT ${columns.join()} FROM ${table} WHERE ${columns.map(names).join(' OR ')}`,
      ...signs,
    )
    for (const row of rows)
      for (const column of columns) {
        const text = row[column]
        if (text && signs.some(sign => text.includes(sign))) yield { table, column, text }
      }
  }
}

/** also in JSON that is a text of other JSON */
const NAMES = /"key\\*":\\*"([\w-]+)|\/files\/([\w-]+)/g

function unnamedOf(server: TeamServer, files: StoredFile[]): StoredFile[] {
  if (!files.length) return files
  const named = new Set<string>()
  for (const { text } of textsWithFiles(server))
    for (const [, key, address] of text.matchAll(NAMES)) named.add(key ?? address!)
  return files.filter(file => !named.has(addressOf(file)) && !named.has(file.publicName))
}

/** What no record names any more is served no longer, and its bytes go with the next clearing. */
function forgetUnnamed(server: TeamServer) {
  const placed = server.db.all<StoredFile>(
    'SELECT * FROM storedFiles WHERE content IS NOT NULL AND cached = 0 AND waitsSince IS NULL',
  )
  for (const { key } of unnamedOf(server, placed))
    server.db.run('UPDATE storedFiles SET size = NULL, waitsSince = 0 WHERE key = ?', key)
}

/** Reading all records of a large team holds everybody up for a second, so the next time has to wait for many. */
const rests = new WeakMap<TeamServer, number>()

/** After files, events or contents went, whoever removed them. */
export function forgetLeft(server: TeamServer) {
  const begun = Date.now()
  if (begun < (rests.get(server) ?? 0) || !server.db.run('DELETE FROM filesLeft')) return
  forgetUnnamed(server)
  rests.set(server, Date.now() + 600 * (Date.now() - begun))
}

const DAY = 86_400_000
/** Covers and avatars have no holder. They wait to be looked for once more, for as long as anything names them. */
const IS_PICTURE = 'content IS NULL AND cached = 0 AND size IS NOT NULL'

function replacedPictures(server: TeamServer) {
  const pictures = server.db.all<StoredFile>(`SELECT * FROM storedFiles WHERE ${IS_PICTURE}`)
  const replaced = new Set(unnamedOf(server, pictures).map(({ key }) => key))
  for (const { key } of pictures)
    if (!replaced.has(key)) server.db.run('UPDATE storedFiles SET waitsSince = ? WHERE key = ?', Date.now(), key)
  return replaced
}

/** Takes away what was given up, what nobody has come back for in a day, and pictures that were replaced. */
export async function clearUploads(server: TeamServer, folder: string) {
  const due = server.db.all<StoredFile & { isPicture: number }>(
    `SELECT *, ${IS_PICTURE} AS isPicture FROM storedFiles
      WHERE waitsSince < ? OR (waitsSince IS NULL AND ${IS_PICTURE})`,
    Date.now() - DAY,
  )
  const replaced = due.some(({ isPicture }) => isPicture) ? replacedPictures(server) : undefined
  for (const { key, isPicture } of due) {
    if (isPicture && !replaced?.has(key)) continue
    await removeBytes(folder, key)
    server.db.run('DELETE FROM storedFiles WHERE key = ?', key)
  }
}

/** Changes files wherever records show them. */
function rewriteFiles(
  server: TeamServer,
  signs: string[] | undefined,
  change: (file: Attachment, record: unknown) => Attachment,
) {
  for (const { table, column, text } of [...textsWithFiles(server, signs)]) {
    if (!/^[[{]/.test(text)) continue
    const record: unknown = JSON.parse(text)
    const now = JSON.stringify(record, (_name, value: unknown) => {
      const file = value as Attachment | null
      return file && typeof file === 'object' && file.filename && file.key ? change(file, record) : value
    })
    if (now !== text) server.db.run(`UPDATE ${table} SET ${column} = ? WHERE ${column} = ?`, now, text)
  }
}

/** A file is locked, or no longer, also in the snapshots of its event. Whoever keeps a copy elsewhere keeps it open. */
export function lockEverywhere(
  server: TeamServer,
  { idCode, classCodes }: Attachment,
  holder: string,
  stored: StoredFile,
) {
  const event = server.db.get<{ idCode: string }>('SELECT idCode FROM events WHERE titleContent = ?', holder)
  const isMeant = (file: Attachment, record: unknown) =>
    file.idCode === idCode || (event && (record as { source?: string }).source === event.idCode)
  rewriteFiles(server, [stored.publicName], (file, record) => {
    if (file.key !== stored.publicName) return file
    return withAddresses(isMeant(file, record) ? { ...file, classCodes } : file, stored)
  })
}

/** Records from before there were previews told everybody the address of the file itself. */
export function nameOlderFiles(server: TeamServer) {
  const { db } = server
  const older = db.all<StoredFile>('SELECT * FROM storedFiles WHERE publicName IS NULL')
  if (!older.length) return
  const byKey = new Map(older.map(file => [file.key, { ...file, publicName: publicName(file.key) }]))
  db.transaction(() => {
    rewriteFiles(server, undefined, file => {
      const stored = byKey.get(file.key ?? '')
      return stored ? withAddresses(file, stored) : file
    })
    for (const { key, publicName } of byKey.values())
      db.run('UPDATE storedFiles SET publicName = ? WHERE key = ?', publicName, key)
  })
}
