import { needTap } from './tap'
import { toast } from './voices'

export interface PickedFile {
  /** readable in this app until it is closed */
  path: string
  name: string
  size: number
  /** as the system names it, such as "image/png" */
  type?: string
}

export const pickedFile = (file: File): PickedFile => ({
  path: URL.createObjectURL(file),
  name: file.name,
  size: file.size,
  type: file.type,
})

/** What is pasted into a field of plain words and isn't words: those from a table bring a picture of themselves along. */
export function pastedFiles(event: ClipboardEvent): PickedFile[] {
  const { clipboardData } = event
  if (!clipboardData?.files.length || clipboardData.getData('text/plain')) return []
  event.preventDefault()
  return [...clipboardData.files].map(pickedFile)
}

export interface MediaChoice {
  kind: 'image' | 'video' | 'file'
  source?: 'camera' | 'album'
  count?: number
}

export const media = {
  /** The system's own picker, on phones and in browsers. Rejects without a reason when the user leaves it. */
  async pick({ kind, source, count = 1 }: MediaChoice): Promise<PickedFile[]> {
    await (source === 'camera' ? needTap('可以拍摄了', '打开相机') : needTap('可以选择文件了', '选择'))
    const files = await new Promise<FileList | null>((picked, left) => {
      const input = document.createElement('input')
      Object.assign(input, {
        type: 'file',
        accept: kind === 'file' ? '' : `${kind}/*`,
        multiple: count > 1,
        hidden: true,
      })
      if (source === 'camera') input.setAttribute('capture', 'environment')
      const settle = (settled: () => void) => () => {
        input.remove()
        settled()
      }
      input.onchange = settle(() => picked(input.files))
      input.oncancel = settle(left)
      // some web views forget a field that stands nowhere before the user has chosen
      document.body.append(input)
      input.click()
    })
    const chosen = [...(files ?? [])]
    // the system's picker knows no limit, and files have none
    if (chosen.length > count) toast(`一次最多添加${count}张图片，其余的请再次选择`)
    return chosen.slice(0, count).map(pickedFile)
  },
}
