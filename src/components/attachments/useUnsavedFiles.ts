import type { ShallowRef } from 'vue'
import type { Attachment } from '@/model/events'
import { Failure } from '@/services/failure'
import { FileService } from '@/services/files/fileService'
import { toAttachment, type FileItem } from './fileItems'
import type { FileHolder } from './options'

interface Files {
  items: ShallowRef<FileItem[]>
  setItems(files: FileItem[]): void
  copy(files: Attachment[]): Promise<FileItem[]>
  getAttachments(): Attachment[]
}

/** What an editor has done to the files of its holder. All of it counts once the editor is saved, or never happened. */
export function useUnsavedFiles({ items, setItems, copy, getAttachments }: Files) {
  const uploaded = new Set<string>()
  const deleted = new Set<string>()
  /** files of others, which are copied only then */
  const copied = new Set<string>()
  const hasAny = () => uploaded.size + deleted.size + copied.size > 0
  const pending = () => ({ uploaded: [...uploaded], deleted: [...deleted] })
  const forget = () => [uploaded, deleted, copied].forEach(ids => ids.clear())

  async function copyChosen() {
    const isChosen = ({ idCode }: FileItem) => copied.has(idCode)
    const chosen = items.value.filter(isChosen)
    if (!chosen.length) return
    const copies = await copy(chosen.map(toAttachment))
    setItems([...items.value.filter(file => !isChosen(file)), ...copies])
    copied.clear()
  }

  /** They waited too long. Their user hears which, and may choose them again before he saves the rest. */
  function dropGone(gone: string[]): never {
    const names = items.value.filter(({ idCode }) => gone.includes(idCode)).map(({ filename }) => filename)
    gone.forEach(idCode => uploaded.delete(idCode))
    setItems(items.value.filter(({ idCode }) => !gone.includes(idCode)))
    throw new Failure(`${names.join('、')}已失效，请重新添加`)
  }

  return {
    uploaded,
    copied,
    hasAny,
    /** `isStored`: the holder has it until the editor is saved. */
    remove({ idCode }: FileItem, isStored: boolean) {
      const isCopy = copied.delete(idCode)
      // what the editor brought along itself was never there for anybody
      if (uploaded.delete(idCode)) void FileService.abortCache({ uploaded: [idCode], deleted: [] })
      else if (isStored && idCode && !isCopy) deleted.add(idCode)
    },
    /** `isListed`: the holder is saved with its list right after, and loses what isn't there any more only then. */
    async save(holder: FileHolder, isListed: boolean) {
      await copyChosen()
      if (isListed) deleted.clear()
      const saved = hasAny() ? await FileService.saveCache(pending()) : undefined
      if (saved?.result?.gone) dropGone(saved.result.gone)
      forget()
      holder.attachments = getAttachments()
    },
    async drop() {
      const files = pending()
      forget()
      if (files.uploaded.length) await FileService.abortCache(files).catch(() => undefined)
    },
  }
}
