import { createHash, randomUUID } from 'node:crypto'
import { access, open, rename, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { takingTurns } from './turns'

/** By widths: a tile covers its square also on a sharp screen, a view fills a phone. */
const sizes = {
  tile: { width: 360, height: 360, fit: 'outside' },
  view: { width: 1080, height: 16_000, fit: 'inside' },
} as const
export type PreviewSize = keyof typeof sizes
export const isPreviewSize = (size: string): size is PreviewSize => size in sizes

/** What a file is called where its own address mustn't be told. Nobody finds the address by it. */
export const publicName = (key: string) => createHash('sha256').update(key).digest('hex').slice(0, 32)

/** More than any phone's camera takes. A small file may claim to be as large as a house. */
const MOST_PIXELS = 150_000_000
const inTurn = takingTurns(1)

/** Browsers draw a bmp, and what makes the previews doesn't know it. */
async function sizeOfBmp(path: string) {
  const file = await open(path)
  try {
    const { buffer: head, bytesRead } = await file.read(Buffer.alloc(26), 0, 26, 0)
    if (bytesRead < 26 || head.toString('latin1', 0, 2) !== 'BM') return undefined
    const isOld = head.readUInt32LE(14) === 12
    return isOld
      ? { width: head.readUInt16LE(18), height: head.readUInt16LE(20) }
      : { width: head.readInt32LE(18), height: head.readInt32LE(22) }
  } finally {
    await file.close()
  }
}

/**
 * Makes pictures smaller, on machines where it runs. An svg that calls itself a png may take it half a minute, and show the
 * files that lie beside it.
 */
async function loadSharp() {
  const { default: sharp } = await import('sharp')
  sharp.block({ operation: ['VipsForeignLoadSvg'] })
  return sharp
}

/** Whether a browser could draw the file, whatever it is called, without running out of memory. */
export async function isDrawable(path: string, most = MOST_PIXELS): Promise<boolean> {
  const sharp = await loadSharp().catch(() => undefined)
  if (!sharp) return true
  const reading = sharp(path, { limitInputPixels: false }).metadata()
  const size = await reading.catch(() => sizeOfBmp(path))
  return !!size && Math.abs(size.width * size.height) <= most
}

const pathOf = (folder: string, key: string, size: PreviewSize) => join(folder, `${key}.${size}`)
const making = new Map<string, Promise<string | undefined>>()

async function make(folder: string, key: string, size: PreviewSize) {
  const path = pathOf(folder, key, size)
  const isThere = await access(path).then(
    () => true,
    () => false,
  )
  if (isThere) return path
  const part = `${path}.${randomUUID()}`
  try {
    const sharp = await loadSharp()
    await inTurn(() =>
      sharp(join(folder, key), { animated: size === 'view', limitInputPixels: MOST_PIXELS })
        .autoOrient()
        .resize({ ...sizes[size], withoutEnlargement: true })
        .webp({ quality: 72 })
        .timeout({ seconds: 30 })
        .toFile(part),
    )
    await rename(part, path)
    return path
  } catch {
    await rm(part, { force: true })
    return undefined
  }
}

/** A stored picture made small, as WebP, which lies beside it from the first time on. Undefined for what is no picture. */
export function previewOf(folder: string, key: string, size: PreviewSize) {
  const path = pathOf(folder, key, size)
  const begun = making.get(path) ?? make(folder, key, size).finally(() => making.delete(path))
  making.set(path, begun)
  return begun
}

/** Takes a file away with everything that was made of it. */
export async function removeBytes(folder: string, key: string) {
  const paths = [join(folder, key), ...(Object.keys(sizes) as PreviewSize[]).map(size => pathOf(folder, key, size))]
  await Promise.all(paths.map(path => rm(path, { force: true })))
}
