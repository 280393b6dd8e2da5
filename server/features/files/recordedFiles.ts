import type { Attachment } from '@/model/events'
import { DAY, LEFT_OPEN } from '../../days'
import { publicName, removeBytes } from '../../previews'
import { addressOf, type StoredFile } from '../../storage'
import type { TeamServer } from '../../teamServer'
import { whenAdded } from '../../upgrades'
import { FILES, withAddresses } from './addresses'
import { textsWith, throughTexts, type NamingText } from './namingTexts'

// Files are named in records of many kinds, as part of their JSON or by an address. Whatever goes may have been the last
// that named one.

/** also in JSON that is a text of other JSON */
const NAMES = /"key\\*":\\*"([\w-]+)|\/files\/([\w-]+)/g
const SIGNS = [FILES, '"key']

const filesWhere = ({ db }: TeamServer, which: string) => db.all<StoredFile>(`SELECT * FROM storedFiles WHERE ${which}`)

/** Does something with those stored files that no record names. */
async function withUnnamed<Result>(server: TeamServer, which: string, work: (files: StoredFile[]) => Result) {
  if (!filesWhere(server, which).length) return work([])
  const named = new Set<string>()
  const see = (text: string) => {
    for (const [, key, address] of text.matchAll(NAMES)) named.add(key ?? address!)
  }
  return throughTexts(server.db, SIGNS, see, () =>
    work(filesWhere(server, which).filter(file => !named.has(addressOf(file)) && !named.has(file.publicName))),
  )
}

/** What no record names any more is served no longer, and its bytes go with the next clearing. */
const forgetUnnamed = (server: TeamServer) =>
  withUnnamed(server, 'content IS NOT NULL AND cached = 0 AND waitsSince IS NULL', files => {
    for (const { key } of files) server.db.run('UPDATE storedFiles SET size = NULL, waitsSince = 0 WHERE key = ?', key)
  })

/** Reading all records of a large team takes a second of everybody's time, so the next time has to wait for many. */
const rests = new WeakMap<TeamServer, number>()

/** After files, events or contents went, whoever removed them. */
export async function forgetLeft(server: TeamServer) {
  const begun = Date.now()
  if (begun < (rests.get(server) ?? 0) || !server.db.run('DELETE FROM filesLeft')) return
  rests.set(server, Infinity)
  try {
    await forgetUnnamed(server)
  } finally {
    rests.set(server, Date.now() + 600 * (Date.now() - begun))
  }
}

/** Covers and avatars have no holder. They wait to be looked for once more, for as long as anything names them. */
const IS_PICTURE = 'content IS NULL AND cached = 0 AND size IS NOT NULL'

const replacedPictures = (server: TeamServer) =>
  withUnnamed(server, IS_PICTURE, files => {
    const replaced = new Set(files.map(({ key }) => key))
    for (const { key } of filesWhere(server, IS_PICTURE))
      if (!replaced.has(key)) server.db.run('UPDATE storedFiles SET waitsSince = ? WHERE key = ?', Date.now(), key)
    return replaced
  })

/**
 * Takes away what was given up, what nobody has come back for in a day, and pictures that were replaced. What an editor
 * holds is there for as long as it may stay open.
 */
export async function clearUploads(server: TeamServer) {
  const due = server.db.all<StoredFile & { isPicture: number }>(
    `SELECT *, ${IS_PICTURE} AS isPicture FROM storedFiles
      WHERE waitsSince < iif(cached AND waitsSince > 0 AND NOT gone, ?, ?) OR (waitsSince IS NULL AND ${IS_PICTURE})`,
    Date.now() - LEFT_OPEN,
    Date.now() - DAY,
  )
  const replaced = due.some(({ isPicture }) => isPicture) ? await replacedPictures(server) : undefined
  for (const { key, isPicture, waitsSince } of due) {
    if (isPicture && !replaced?.has(key)) continue
    await removeBytes(server.files, key)
    if (waitsSince === 0)
      server.db.run('UPDATE storedFiles SET gone = 1, waitsSince = ? WHERE key = ?', Date.now(), key)
    else server.db.run('DELETE FROM storedFiles WHERE key = ?', key)
  }
}

/** Changes files wherever records show them. */
function rewriteFiles(
  { db }: TeamServer,
  places: NamingText[],
  change: (file: Attachment, record: unknown) => Attachment,
) {
  for (const { table, column, row, key } of places) {
    const { text } =
      db.get<{ text: string | null }>(`SELECT ${column} AS text FROM ${table} WHERE ${row}`, ...key) ?? {}
    if (!text || !/^[[{]/.test(text)) continue
    const record: unknown = JSON.parse(text)
    const now = JSON.stringify(record, (_name, value: unknown) => {
      const file = value as Attachment | null
      return file && typeof file === 'object' && file.filename && file.key ? change(file, record) : value
    })
    if (now !== text) db.run(`UPDATE ${table} SET ${column} = ? WHERE ${row}`, now, ...key)
  }
}

/** A file is locked, or no longer, also in the snapshots of its event. Whoever keeps a copy elsewhere keeps it open. */
export function lockEverywhere(
  server: TeamServer,
  { idCode, classCodes }: Attachment,
  holder: string,
  stored: StoredFile,
  places: NamingText[],
) {
  const event = server.db.get<{ idCode: string }>('SELECT idCode FROM events WHERE titleContent = ?', holder)
  const isMeant = (file: Attachment, record: unknown) =>
    file.idCode === idCode || (event && (record as { source?: string }).source === event.idCode)
  rewriteFiles(server, places, (file, record) => {
    if (file.key !== stored.publicName) return file
    return withAddresses(isMeant(file, record) ? { ...file, classCodes } : file, stored)
  })
}

/** Records from before there were previews told everybody the address of the file itself. */
whenAdded('storedFiles.publicName', server => {
  const { db } = server
  const older = db.all<StoredFile>('SELECT * FROM storedFiles WHERE publicName IS NULL')
  if (!older.length) return
  const byKey = new Map(older.map(file => [file.key, { ...file, publicName: publicName(file.key) }]))
  rewriteFiles(server, textsWith(db, SIGNS), file => {
    const stored = byKey.get(file.key ?? '')
    return stored ? withAddresses(file, stored) : file
  })
  for (const { key, publicName } of byKey.values())
    db.run('UPDATE storedFiles SET publicName = ? WHERE key = ?', publicName, key)
})
