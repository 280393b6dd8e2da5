import type Quill from 'quill'
import { pickedFile, type PickedFile } from '@/kit/media'
import { showFailure } from '@/services/failure'
import { readPasted } from './pastedHtml'

async function fileOf(address: string): Promise<File> {
  const picture = await (await fetch(address)).blob()
  const kind = /^image\/(\w+)/.exec(picture.type)?.[1] ?? 'png'
  return new File([picture], `图片.${kind}`, { type: picture.type })
}

/** Pictures that are pasted or dropped go as attachments: inside the text they would fill its field. */
export function takeFiles(quill: Quill, place: HTMLElement, attach: (files: PickedFile[]) => unknown) {
  const take = (files: Iterable<File>) => attach([...files].map(pickedFile))

  function onPaste(event: ClipboardEvent) {
    const data = event.clipboardData
    if (!data || !quill.isEnabled()) return
    const pasted = readPasted(data.getData('text/html'))
    const text = data.getData('text/plain')
    const isPicture = data.files.length > 0 && pasted.isEmpty && !text
    if (!isPicture && !data.getData('text/html')) return
    // before the editor itself
    event.preventDefault()
    event.stopPropagation()
    if (isPicture) return take(data.files)
    const range = quill.getSelection(true)
    if (!pasted.isEmpty || !pasted.pictures.length) quill.clipboard.onPaste(range, { html: pasted.html, text })
    if (pasted.pictures.length) Promise.all(pasted.pictures.map(fileOf)).then(take, showFailure)
  }
  function onDrop(event: DragEvent) {
    if (!event.dataTransfer?.files.length) return
    event.preventDefault()
    event.stopPropagation()
    if (quill.isEnabled()) take(event.dataTransfer.files)
  }
  place.addEventListener('paste', onPaste, { capture: true })
  place.addEventListener('drop', onDrop, { capture: true })
}
