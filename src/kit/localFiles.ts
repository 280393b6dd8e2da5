import { onPhone, phoneSystem } from './phone'
import { watchSilence } from './silence'

/** Bytes of a file from an address. `onProgress` hears percents. */
export async function fetchBytes(url: string, onProgress?: (percent: number) => void): Promise<Blob> {
  const { signal, hear, stop } = watchSilence()
  const ask = () => fetch(url, { signal })
  try {
    // a line may break just then
    const answer = await ask().catch(ask)
    if (!answer.ok || !answer.body) throw new Error('下载失败')
    const total = Number(answer.headers.get('Content-Length'))
    const parts: BlobPart[] = []
    let size = 0
    for (const reader = answer.body.getReader(); ;) {
      const { done, value } = await reader.read()
      if (done) break
      hear()
      parts.push(value)
      size += value.length
      if (total) onProgress?.(Math.round((100 * size) / total))
    }
    return new Blob(parts, { type: answer.headers.get('Content-Type') ?? '' })
  } finally {
    stop()
  }
}

/** The same, as an address of this app. */
export const fetchFile = async (...asked: Parameters<typeof fetchBytes>) =>
  URL.createObjectURL(await fetchBytes(...asked))

/** Whether a local address still leads to something. */
export const isReadable = async (path: string) => {
  try {
    const reader = (await fetch(path)).body?.getReader()
    await reader?.read()
    void reader?.cancel()
    return true
  } catch {
    return false
  }
}

const asBase64 = (file: Blob) =>
  new Promise<string>((read, failed) => {
    const reader = new FileReader()
    reader.onload = () => read(String(reader.result).replace(/^.*?,/, ''))
    reader.onerror = () => failed(reader.error)
    reader.readAsDataURL(file)
  })

/** The bridge to the phone takes texts, and a film as one text would fill the memory. */
const PIECE = 3 * 2 ** 20

/** Phones take names of 255 bytes, and a Chinese sign has three. */
export function fileNameFor(name: string): string {
  const allowed = name.replace(/[/\\:]/g, '_') || 'file'
  if (new Blob([allowed]).size <= 255) return allowed
  const ending = /\.\w{1,10}$/.exec(allowed)?.[0] ?? ''
  return [...allowed].slice(0, 60).join('') + ending
}

/** Writes a copy that other apps may read, and answers its address. */
async function copyForOthers(path: string, name: string): Promise<string> {
  const { Directory, Filesystem } = await import('@capacitor/filesystem')
  const file = { path: fileNameFor(name), directory: Directory.Cache }
  const content = await (await fetch(path)).blob()
  const { uri } = await Filesystem.writeFile({ ...file, data: await asBase64(content.slice(0, PIECE)) })
  for (let at = PIECE; at < content.size; at += PIECE)
    await Filesystem.appendFile({ ...file, data: await asBase64(content.slice(at, at + PIECE)) })
  return uri
}

const ALBUM = 'Vantrel'
/** Albums tell pictures and films by their names, and Android's plugin can't copy a file without an ending. */
const ENDINGS = { photo: '.jpg', video: '.mp4' }

/** Android's albums are folders; the app may write into its own without asking. */
async function ownAlbum(): Promise<string> {
  const { Media } = await import('@capacitor-community/media')
  // it fails where the album is there already
  await Media.createAlbum({ name: ALBUM }).catch(() => undefined)
  return `${(await Media.getAlbumsPath()).path}/${ALBUM}`
}

function download(path: string, name: string) {
  Object.assign(document.createElement('a'), { href: path, download: name }).click()
}

export const localFiles = {
  /** Hands a local file over: to another app of the phone, or to the browser's downloads. */
  async open(path: string, name: string) {
    if (!onPhone) return download(path, name)
    const [url, { Share }] = await Promise.all([copyForOthers(path, name), import('@capacitor/share')])
    await Share.share({ title: name, url })
  },

  /** Puts a picture or a film into the phone's album; a browser has only its downloads. */
  async save(path: string, name: string, kind: 'photo' | 'video') {
    if (!onPhone) return download(path, name)
    const [{ Media }, { Filesystem }] = await Promise.all([
      import('@capacitor-community/media'),
      import('@capacitor/filesystem'),
    ])
    const copy = await copyForOthers(path, /\.\w+$/.test(name) ? name : name + ENDINGS[kind])
    try {
      const where = phoneSystem === 'android' ? { albumIdentifier: await ownAlbum() } : {}
      await (kind === 'photo' ? Media.savePhoto : Media.saveVideo)({ path: copy, ...where })
    } finally {
      await Filesystem.deleteFile({ path: copy }).catch(() => undefined)
    }
  },
}
