import type { Attachment } from './events'
import { bff } from './codes'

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
  /** its holder gets the file only with `keepFiles` */
  cached?: boolean
}

/** Files that could act in a browser or on a computer. */
export const REFUSED_EXTENSIONS = 'php asp jsp py php3 php4 php5 html htm phtml js svg exe bat sh swf'.split(' ')

/** The address takes the bytes by PUT, from whoever began. */
export interface BegunUpload {
  idCode: string
  key: string
  url: string
}

/** What became of an upload whose end is asked for: its bytes never came, or nobody knows it any more. */
export const UploadRefusal = { incomplete: 'osm.incomplete', unknown: 'osm.unknown', removed: 'osm.notFound' } as const

/** Whoever sends a file to something that was deleted. */
export const HOLDER_GONE = 'content.notFound'

export type UploadResult = Attachment & { size: number }

export const beginUpload = bff<{ object: FileToUpload }, BegunUpload>('morvane.config.osm.bff.beginUpload')
export const endUpload = bff<{ object: { idCode: string } }, UploadResult>('morvane.config.osm.bff.endUpload')
type FileAddress = { url: string; filename: string }
/** For reading a document inside the app, which its lock doesn't forbid. */
export const browseFile = bff<{ object: { idCode: string } }, FileAddress>('morvane.config.osm.bff.browse')
export const downloadFile = bff<{ object: { idCode: string } }, FileAddress>('morvane.config.osm.bff.download')

/** A locked file is read here, and neither downloaded nor copied. Both answer the file with the addresses that it has then. */
export const lockFile = bff<{ object: { idCode: string } }, Attachment>('morvane.config.osm.bff.lock')
export const unlockFile = bff<{ object: { idCode: string } }, Attachment>('morvane.config.osm.bff.unlock')
export const removeFile = bff<{ object: { idCode: string } }>('morvane.config.osm.bff.remove')
/** What an editor did with files while it was open: all of it happens now, or nothing of it ever. */
export interface PendingFiles {
  uploaded: string[]
  deleted: string[]
}
/** Keeps nothing when some of them aren't there any more, and names those. */
export const keepFiles = bff<PendingFiles, { gone: string[] } | undefined>('morvane.config.osm.bff.saveCache')
export const dropFiles = bff<PendingFiles>('morvane.config.osm.bff.abortCache')

/** Pictures that an event may have for its cover. */
export const getProjectDefaultImages = bff<void, { url: string }[]>(
  'kelbo.config.admin.platform.bff.getProjectDefaultImages',
)
