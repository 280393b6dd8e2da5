import type { Attachment, ObjectLink } from '@/model/events'
import type { ObjectRecord } from '@/model/objects'

/** Whatever has files: a content, a comment, a message. */
export interface FileHolder {
  idCode?: string
  attachments?: Attachment[]
  links?: ObjectLink[]
}

interface FileOptions {
  readonly?: boolean
  /** a parent keeps the focus and draws the button that adds files */
  isEmbed?: boolean
  /** the first tap only chooses a file; its tools appear then */
  canFocus?: boolean
  /** tiles of 60 px, also for a picture that stands alone */
  isSmall?: boolean
  showAddButton?: boolean
  /** the button that adds files is there only while the card is in focus */
  showOnFocus?: boolean
  /** what is added and removed waits until the owner saves */
  cacheMode?: boolean
  maxCount?: number
  /** files of a message */
  storeType?: number
  /** makes what the files belong to, once there are any */
  needHolder?(): Promise<unknown>
  /** nothing comes from other servers before the reader asks for it */
  onlyOwn?: boolean
  /** what a file's menu offers where it stands, beside what every file has */
  entriesOf?(file: Partial<Attachment>): FileEntry[]
  /** shows a file's menu among others, instead of by itself */
  showMenu?(entries: FileEntry[]): unknown
}

export interface FileEntry {
  name: string
  run(): unknown
}

export interface FileProps {
  object: FileHolder
  /** the event or message that the holder belongs to */
  owner?: ObjectRecord | null
  /** "list" draws pictures as rows too */
  layout?: string
  isFocus?: boolean
  focusFileId?: string
  options?: FileOptions
}

export interface VoiceNote {
  tempFilePath: string
  recLength: number
  filesize: number
  name: string
}

/** One way of adding something, for whoever draws the button. */
export interface AddAction {
  functionCode: string
  title: string
  icon: string
  execute(): unknown
  /** adds a recording that was made elsewhere, instead of opening a page for it */
  addVoice?(note: VoiceNote): unknown
}
