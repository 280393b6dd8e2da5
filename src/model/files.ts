import type { Attachment } from './events'
import { bff } from './codes'
import type { UserRecord } from './objects'

/** What the server is told about a file before its bytes come. */
export interface FileToUpload {
  filename: string
  size: number
  /** stored with the file, such as the length of a recording */
  remark?: string
  /** what will hold the file; covers and avatars have no holder */
  content?: { idCode: string } | null
  storeType?: number
  /** the picture stays as it is */
  keepOriginal?: boolean
}

/** The address takes the bytes by PUT, from whoever began. */
export interface BegunUpload {
  idCode: string
  key: string
  url: string
}

export interface UploadResult extends Attachment {
  size: number
  uploadTime: string
  content?: { idCode: string; lastModifyTime?: string; lastModifyUser?: UserRecord }
}

export const beginUpload = bff<{ object: FileToUpload }, BegunUpload>('morvane.config.osm.bff.beginUpload')
export const endUpload = bff<{ object: { idCode: string } }, UploadResult>('morvane.config.osm.bff.endUpload')
export const downloadFile = bff<{ object: { idCode: string } }, { url: string; filename: string }>(
  'morvane.config.osm.bff.download',
)

/** Pictures that an event may have for its cover. */
export const getProjectDefaultImages = bff<void, { url: string }[]>(
  'kelbo.config.admin.platform.bff.getProjectDefaultImages',
)
