import { onPhone } from './phone'

/** Bytes of a file from an address, as an address of this app. `onProgress` hears percents. */
export async function fetchFile(url: string, onProgress?: (percent: number) => void): Promise<string> {
  const answer = await fetch(url)
  if (!answer.ok || !answer.body) throw new Error('下载失败')
  const total = Number(answer.headers.get('Content-Length'))
  const parts: BlobPart[] = []
  let size = 0
  for (const reader = answer.body.getReader(); ;) {
    const { done, value } = await reader.read()
    if (done) break
    parts.push(value)
    size += value.length
    if (total) onProgress?.(Math.round((100 * size) / total))
  }
  return URL.createObjectURL(new Blob(parts, { type: answer.headers.get('Content-Type') ?? '' }))
}

const asBase64 = (file: Blob) =>
  new Promise<string>((read, failed) => {
    const reader = new FileReader()
    reader.onload = () => read(String(reader.result).replace(/^.*?,/, ''))
    reader.onerror = () => failed(reader.error)
    reader.readAsDataURL(file)
  })

export const localFiles = {
  /** Hands a local file over: to another app of the phone, or to the browser's downloads. */
  async open(path: string, name: string) {
    if (onPhone) {
      const [{ Directory, Filesystem }, { Share }] = await Promise.all([
        import('@capacitor/filesystem'),
        import('@capacitor/share'),
      ])
      const data = await asBase64(await (await fetch(path)).blob())
      const { uri } = await Filesystem.writeFile({ path: name, data, directory: Directory.Cache })
      return void (await Share.share({ title: name, url: uri }))
    }
    const link = Object.assign(document.createElement('a'), { href: path, download: name })
    link.click()
  },
}
