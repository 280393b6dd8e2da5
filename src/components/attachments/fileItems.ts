import { assetUrl } from '@/kit/assets'
import { audioPlayer } from '@/kit/audioPlayer'
import { randomId } from '@/kit/randomId'
import { ATTACHMENT_LOCKED } from '@/model/eventClasses'
import type { Attachment } from '@/model/events'
import { isClass } from '@/model/objects'
import { $utils } from '@/services'
import { FileService } from '@/services/files/fileService'
import { FileState, type FileOnItsWay } from '@/services/files/fileUploader'

const { DC } = $utils

/** A file as it stands on the screen. */
export interface FileItem extends FileOnItsWay {
  /** its own from the moment it is picked, when it has no `idCode` yet */
  id: string
}

export const toItem = (file: Attachment, id = file.idCode || randomId()): FileItem => ({
  ...file,
  id,
  localUrl: FileService.getCachePath(file.idCode),
  progress: 0,
  state: file.idCode ? FileState.stored : FileState.waiting,
})

const STORED = [
  'idCode',
  'classCodes',
  'key',
  'content',
  'filename',
  'fileType',
  'fileext',
  'size',
  'thumbnail',
  'uploader',
  'uploadTime',
  'remark',
] as const

/** What is stored of a file, without what the screen added. */
export const toAttachment = (item: FileItem) =>
  Object.fromEntries(STORED.map(name => [name, item[name]])) as unknown as Attachment

export const isLocked = (file: Attachment) => isClass(file, ATTACHMENT_LOCKED)

export const isTile = ({ fileType }: Attachment) =>
  fileType === DC.FileTypeStr_Image || fileType === DC.FileTypeStr_Video

/** A picture as large as the screen. What was stored with its holder names only the small one. */
export const pictureOf = ({ localUrl, previewUrl, thumbnail }: FileItem) =>
  localUrl || previewUrl || thumbnail?.replace(/\/tile$/, '/view') || ''

/** Whether the app's one voice is this recording. */
export function isPlaying({ fileType, localUrl, previewUrl }: FileItem) {
  const source = audioPlayer.playing()
  return fileType === DC.FileTypeStr_Voice && !!source && [localUrl, assetUrl(previewUrl)].includes(source)
}

const isLatin = (name = '') => /^[\dA-Za-z]/.test(name)

const names = new Intl.Collator('zh-CN')

/**
 * Names that begin with a Latin letter or a digit come first, whatever the phone's language puts first. Each is read
 * once, since there may be thousands.
 */
export const byName = (files: FileItem[]) =>
  files
    .map(file => ({ file, name: file.filename ?? '', isLatin: isLatin(file.filename) }))
    .sort((one, two) => Number(two.isLatin) - Number(one.isLatin) || names.compare(one.name, two.name))
    .map(({ file }) => file)

/** A recording's length, as it is shown behind its mark. A song has none, but a name. */
export function voiceLength({ remark }: Attachment): string {
  try {
    const { recLength } = JSON.parse(remark || '{}') as { recLength?: number }
    return recLength === undefined ? '' : `${recLength}”`
  } catch {
    return ''
  }
}

/** What an owner hears of the files that are still on their way. */
export interface UploadState {
  idCode: string
  total: number
  uploadCount: number
  errorCount: number
  showPrompt: boolean
  prompt: string
}

export function uploadState(idCode: string, items: FileItem[]): UploadState {
  const open = items.filter(item => !item.idCode)
  const errorCount = open.filter(({ state }) => state === FileState.failed).length
  const uploadCount = open.length - errorCount
  return {
    idCode,
    total: open.length,
    uploadCount,
    errorCount,
    showPrompt: uploadCount > 0,
    prompt: `附件上传中(${uploadCount})，请稍候`,
  }
}

/** The new name of a file: it keeps its extension unless that was typed along. Empty when nothing changes. */
export function renamed(filename: string, typed: string): string {
  if (!typed) return ''
  const extension = filename.includes('.') ? filename.slice(filename.lastIndexOf('.')) : ''
  const name = extension && typed.endsWith(extension) ? typed : typed + extension
  return name === filename ? '' : name
}
