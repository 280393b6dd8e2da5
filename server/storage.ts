import { randomUUID } from 'node:crypto'
import { createReadStream, createWriteStream, mkdirSync } from 'node:fs'
import { rename, rm, stat } from 'node:fs/promises'
import { join } from 'node:path'
import { Readable, Transform } from 'node:stream'
import { pipeline } from 'node:stream/promises'
import type { ReadableStream } from 'node:stream/web'
import { Hono, type Context } from 'hono'
import { cors } from 'hono/cors'
import { MAX_FILE_SIZE_KEY } from '@/model/constants'
import { mediaType } from '@/model/fileKinds'
import { tables } from './db'
import { isDrawable, isPreviewSize, previewOf } from './previews'
import { secret, sessionOf } from './sessions'
import { globalSettings } from './settings'
import type { TeamServer } from './teamServer'

/** Files that users have uploaded. The key is a secret: whoever has been shown a file's address may read the file. */
export interface StoredFile {
  key: string
  idCode: string
  uploader: string
  filename: string
  remark: string
  /** what holds the file once it is here */
  content: string | null
  /** empty until all bytes have come */
  size: number | null
  /** its holder doesn't have it yet */
  cached: number
  /** when its upload began, until something has the file */
  waitsSince: number | null
  /** what its records call it */
  publicName: string
  /** no preview takes its place */
  keepOriginal: number
  /** where it is read, once that isn't its key any more */
  address: string | null
  /** how many records say that nobody may take it along */
  locks: number
  /** removed with its bytes; its uploader may not have heard yet that it had arrived */
  gone: number
}
/** by its holder's list, or with the editor that had brought it along */
export const isRemoved = ({ gone, waitsSince }: StoredFile) => gone > 0 || waitsSince === 0
export const addressOf = ({ address, key }: StoredFile) => address ?? key

tables(`
  CREATE TABLE IF NOT EXISTS storedFiles (
    key TEXT PRIMARY KEY, idCode TEXT NOT NULL UNIQUE, uploader TEXT NOT NULL, filename TEXT NOT NULL,
    remark TEXT NOT NULL, content TEXT, size INTEGER, cached INTEGER NOT NULL DEFAULT 0, waitsSince INTEGER,
    publicName TEXT, keepOriginal INTEGER NOT NULL DEFAULT 0, address TEXT, locks INTEGER NOT NULL DEFAULT 0,
    gone INTEGER NOT NULL DEFAULT 0
  ) WITHOUT ROWID;
  CREATE UNIQUE INDEX IF NOT EXISTS storedFiles_by_public_name ON storedFiles (publicName);
  CREATE INDEX IF NOT EXISTS storedFiles_by_address ON storedFiles (address);
`)

const READING_TIME = 10 * 60_000

/** Addresses for reading a locked document. They end, so that nobody passes one on. */
const readings = new Map<string, { key: string; until: number }>()
export function readingKey(key: string) {
  const now = Date.now()
  for (const [old, { until }] of readings) if (until < now) readings.delete(old)
  const reading = secret()
  readings.set(reading, { key, until: now + READING_TIME })
  return reading
}

/** What a browser may show in place. Everything else is handed over as a file, since it could hold scripts. */
const typeOf = ({ filename }: StoredFile) =>
  mediaType(filename) ?? (/\.pdf$/i.test(filename) ? 'application/pdf' : undefined)

export const maxFileSize = () => Number(globalSettings[MAX_FILE_SIZE_KEY]) || Infinity

/** Players ask for parts of a film, so that its viewer can go to any place of it. */
function rangeOf(wanted: string | undefined, size: number) {
  const [, from, to] = /^bytes=(\d*)-(\d*)$/.exec(wanted ?? '') ?? []
  if (!from && !to) return undefined
  const start = from ? Number(from) : Math.max(0, size - Number(to))
  const end = from && to ? Math.min(Number(to), size - 1) : size - 1
  return start <= end ? { start, end } : undefined
}

const FOREVER = 'private, max-age=31536000, immutable'

class TooLarge extends Error {}

function upTo(limit: number) {
  let size = 0
  return new Transform({
    transform(chunk: Buffer, _encoding, done) {
      size += chunk.length
      done(size > limit ? new TooLarge() : null, chunk)
    },
  })
}

/** Takes uploaded bytes and hands them out again, below the service's address. */
export function storage(server: TeamServer) {
  const folder = server.files
  mkdirSync(folder, { recursive: true })
  const routes = new Hono()
  routes.use(cors({ maxAge: 86_400 }))
  const fileOf = (key: string) => server.db.get<StoredFile>('SELECT * FROM storedFiles WHERE key = ?', key)

  routes.put('/:key', async context => {
    const session = sessionOf(server, context.req.header('Sorvik-Token') ?? '')
    const file = fileOf(context.req.param('key'))
    const bytes = context.req.raw.body
    if (!session?.userId || file?.uploader !== session.userId || file.size !== null || isRemoved(file) || !bytes)
      return context.json({ message: '上传已失效' }, 403)
    const place = join(folder, file.key)
    // a phone that lost its line may send the file again while the server still waits for the first
    const part = `${place}.${randomUUID()}`
    try {
      const coming = Readable.fromWeb(bytes as ReadableStream)
      await pipeline(coming, upTo(maxFileSize()), createWriteStream(part))
      if (fileOf(file.key)?.size !== null) throw new Error('already there')
      await rename(part, place)
    } catch (error) {
      await rm(part, { force: true })
      return context.json({ message: '文件过大' }, error instanceof TooLarge ? 413 : 400)
    }
    server.db.run('UPDATE storedFiles SET size = ? WHERE key = ?', (await stat(place)).size, file.key)
    return context.json({})
  })

  /** Whatever it is called: what claims more points than any picture has would fill the memory of whoever sees it. */
  async function handOut(context: Context, file: StoredFile, isForever = true) {
    const path = join(folder, file.key)
    const isShown = !!context.req.header('Accept')?.startsWith('image/')
    const named = typeOf(file)
    const isDrawn = !(isShown || named?.startsWith('image/')) || (await isDrawable(path))
    if (isShown && !isDrawn) return context.text('Not found', 404)
    const type = isDrawn ? named : undefined
    // a name may have been cut through a sign
    const name = encodeURIComponent(file.filename.replace(/\p{Surrogate}/gu, '�'))
    const size = file.size!
    const range = rangeOf(context.req.header('Range'), size)
    const { start, end } = range ?? { start: 0, end: size - 1 }
    const bytes = size ? createReadStream(path, { start, end }) : Readable.from([])
    return context.body(Readable.toWeb(bytes) as never, range ? 206 : 200, {
      'Content-Type': type ?? 'application/octet-stream',
      'Content-Length': String(end - start + 1),
      'Accept-Ranges': 'bytes',
      ...(range && { 'Content-Range': `bytes ${start}-${end}/${size}` }),
      'Content-Disposition': `${type ? 'inline' : 'attachment'}; filename*=UTF-8''${name}`,
      'Cache-Control': isForever && isDrawn ? FOREVER : 'no-store',
      'X-Content-Type-Options': 'nosniff',
    })
  }

  routes.get('/:name/:size', async context => {
    const { name, size } = context.req.param()
    const file = server.db.get<StoredFile>('SELECT * FROM storedFiles WHERE publicName = ?', name)
    if (!file || file.size === null || !isPreviewSize(size)) return context.text('Not found', 404)
    const preview = await previewOf(folder, file.key, size)
    if (preview)
      return context.body(Readable.toWeb(createReadStream(preview)) as never, 200, {
        'Content-Type': 'image/webp',
        'Content-Length': String((await stat(preview)).size),
        'Cache-Control': FOREVER,
        'X-Content-Type-Options': 'nosniff',
      })
    // what can't be made smaller is shown as it is, unless that would give it away
    return file.locks > 0 || !typeOf(file)?.startsWith('image/')
      ? context.text('Not found', 404)
      : handOut(context, file)
  })

  routes.get('/:key', context => {
    const asked = context.req.param('key')
    const reading = readings.get(asked)
    const file = reading
      ? reading.until > Date.now() && fileOf(reading.key)
      : server.db.get<StoredFile>(
          'SELECT * FROM storedFiles WHERE address = ?1 OR (address IS NULL AND key = ?1)',
          asked,
        )
    return file && file.size !== null ? handOut(context, file, !reading) : context.text('Not found', 404)
  })
  return routes
}
