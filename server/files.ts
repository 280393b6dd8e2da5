import { readFile, stat } from 'node:fs/promises'
import { extname, join, normalize, sep } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants, gzip } from 'node:zlib'
import type { Context } from 'hono'

const TYPES: Record<string, string> = {
  '.html': 'text/html; charset=utf-8',
  '.js': 'text/javascript; charset=utf-8',
  '.css': 'text/css; charset=utf-8',
  '.json': 'application/json',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.png': 'image/png',
  '.jpg': 'image/jpeg',
  '.gif': 'image/gif',
  '.ico': 'image/x-icon',
  '.woff2': 'font/woff2',
}
const PACKED = /\.(html|js|css|json|svg|wasm)$/
const brotli = promisify(brotliCompress)
const gz = promisify(gzip)

type Packed = { body: Buffer; changed: number }
const packed = new Map<string, Packed>()

async function pack(file: string, encoding: 'br' | 'gzip', changed: number) {
  const key = `${encoding} ${file}`
  const known = packed.get(key)
  if (known?.changed === changed) return known.body
  const raw = await readFile(file)
  const body =
    encoding === 'br' ? await brotli(raw, { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } }) : await gz(raw)
  packed.set(key, { body, changed })
  return body
}

function readable(path: string) {
  try {
    return decodeURIComponent(path)
  } catch {
    return undefined
  }
}

/** Names with a hash never change. Pictures hardly do, and a page has several of them; all the rest is asked for anew. */
function cacheOf(path: string) {
  if (path.startsWith('assets/')) return 'public, max-age=31536000, immutable'
  return /^static\/.*\.(png|svg|jpg|gif)$/.test(path) ? 'public, max-age=86400' : 'no-cache'
}

/** The app's built files. */
export const serveFiles = (folder: string, prefix: string) => async (context: Context) => {
  const asked = readable(new URL(context.req.url).pathname)
  if (asked === undefined) return context.text('Not found', 404)
  const path = asked.slice(prefix.length) || 'index.html'
  const file = normalize(join(folder, path.endsWith('/') ? `${path}index.html` : path))
  const found = file.startsWith(folder + sep) && (await stat(file).catch(() => null))
  if (!found || !found.isFile()) return context.text('Not found', 404)

  const headers: Record<string, string> = {
    'Content-Type': TYPES[extname(file)] ?? 'application/octet-stream',
    'Cache-Control': cacheOf(path),
    'Last-Modified': found.mtime.toUTCString(),
    'X-Content-Type-Options': 'nosniff',
  }
  if (context.req.header('If-Modified-Since') === headers['Last-Modified']) return context.body(null, 304, headers)
  const accepted = context.req.header('Accept-Encoding') ?? ''
  const encoding = PACKED.test(file) && (/\bbr\b/.test(accepted) ? 'br' : /\bgzip\b/.test(accepted) && 'gzip')
  if (!encoding) return context.body(new Uint8Array(await readFile(file)), 200, headers)
  Object.assign(headers, { 'Content-Encoding': encoding, Vary: 'Accept-Encoding' })
  return context.body(new Uint8Array(await pack(file, encoding, found.mtimeMs)), 200, headers)
}
