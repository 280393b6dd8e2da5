import type { PickedFile } from '@/kit/media'
import { modal, toast } from '@/kit/voices'
import { MAX_FILE_SIZE_KEY } from '@/model/constants'
import { REFUSED_EXTENSIONS } from '@/model/files'
import { $utils } from '@/services'
import { FileState } from '@/services/files/fileUploader'
import { extensionOf } from './documents'
import { toItem, type FileItem } from './fileItems'

const { DC, uiService } = $utils

const REFUSED_TYPES = `text/html text/css text/javascript application/javascript image/svg+xml application/x-asap
  application/x-javascript application/x-sh application/x-shockwave-flash`.split(/\s+/)

const setting = <Value>(name: string, otherwise: Value) => (uiService.getGlobalSetting(name) as Value) || otherwise

/**
 * What the server takes of a choice. One file that it won't take refuses all of them, so that nobody believes it was sent;
 * a message keeps those before it.
 */
export function accepted(files: PickedFile[], keepsFirst = false): PickedFile[] {
  const types = setting('unspport_fileTypes', REFUSED_TYPES)
  const extensions = setting('unspport_fileExts', REFUSED_EXTENSIONS)
  const limit = Number(setting(MAX_FILE_SIZE_KEY, 0))
  for (const [index, { name, size, type = '' }] of files.entries()) {
    const before = keepsFirst ? files.slice(0, index) : []
    const extension = extensionOf(name)
    if (types.includes(type) || extensions.includes(extension)) {
      toast(`暂不支持上传${extension}类型文件`)
      return before
    }
    if (limit && size > limit) {
      void modal({
        title: '提示',
        content: `单个附件大小限制${Math.round(limit / 1_000_000)}M，暂不支持上传大文件`,
        showCancel: false,
      })
      return before
    }
  }
  return files
}

/** A file of this device that is about to be sent to its holder. */
export const newItem = (content: { idCode: string }, { path, name, size }: PickedFile, more = {}): FileItem => ({
  ...toItem({
    idCode: '',
    content: { idCode: content.idCode },
    filename: name,
    size,
    fileType: DC.getFileTypeStr(name),
    uploader: DC.getSubject(),
    ...more,
  }),
  localUrl: path,
  state: FileState.waiting,
})
