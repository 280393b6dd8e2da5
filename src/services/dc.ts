import { reactive } from 'vue'
import { device } from '@/kit/device'
import * as constants from '@/model/constants'
import { kindOf } from '@/model/fileKinds'
import type { UserRecord } from '@/model/objects'

/** The signed-in user. One live record: whoever holds it sees a new name or avatar at once. */
export interface Subject extends UserRecord {
  _full_id_code?: string
  mobilePhone?: string
  /** the token by which the server knows this device and, after a login, the user */
  token?: string
  /** the code that was just entered; registration sends it again */
  captcha?: string
  logined: boolean
  loginTime?: Date
}

const subject = reactive<Subject>({ idCode: '', logined: false })
const tenant = reactive({ idCode: '' })
const front: { view: unknown; object: unknown } = { view: null, object: null }

const FileTypes = {
  FileType_Common: 0,
  FileType_Image: 1,
  FileType_Video: 2,
  FileType_Voice: 3,
  FileType_IOSFile: 4,
} as const
const FileTypeTexts = {
  FileTypeStr_File: 'file',
  FileTypeStr_Image: 'image',
  FileTypeStr_Video: 'video',
  FileTypeStr_Voice: 'audio',
} as const

const fileTypes = {
  file: FileTypes.FileType_Common,
  image: FileTypes.FileType_Image,
  video: FileTypes.FileType_Video,
  audio: FileTypes.FileType_Voice,
}

const settingKeys = {
  KEY_keyboard_height: 'keyboard_height',
  KEY_recent_devents: 'recent_devents',
  KEY_recent_attachments: 'recent_attachments',
  KEY_recent_contacts: 'recent_contacts',
  KEY_refe_tag_events: 'refe_tag_events',
  KEY_devent: 'devent',
  KEY_title_collapse: 'title_collapse',
  KEY_contentLink_focus: 'contentLink_focus',
  KEY_contentLink_collapse: 'contentLink_collapse',
  KEY_contentLink_content_expanded: 'contentLink_content_expanded',
  KEY_contentLink_filter: 'contentLink_filter',
  KEY_schedule_alerm: 'schedule_alerm',
  KEY_home_dashboard: 'home_dashboard',
  KEY_home_project_mine: 'home_project_mine',
  KEY_home_toppedDE: 'home_toppedDE',
} as const

/** The signed-in state and the constants on which components, actions and services agree. */
export const DC = {
  ...constants,
  ...FileTypes,
  ...FileTypeTexts,
  LoadingMore_Status_more: 'more',
  LoadingMore_Status_noMore: 'noMore',
  settingKeys,

  getSubject: () => subject,
  getTenant: () => tenant,
  CurrOper: { idCode: '' },
  setView: (view: unknown) => void (front.view = view),
  pushObject: (object: unknown) => void (front.object = object),

  get isWideMode() {
    return device.isWide()
  },
  /** every request carries the login token, the subject's id and the workspace's id */
  useLocalToken: true,

  getFileType: (filename: string) => fileTypes[kindOf(filename)],
  getFileTypeStr: kindOf,
}

/** Nothing of one user is left for the next: everything but the device's token goes. */
export function clearSubject() {
  const { token } = subject
  for (const key of Object.keys(subject)) delete subject[key as keyof Subject]
  Object.assign(subject, { idCode: '', logined: false, token })
  tenant.idCode = ''
  DC.CurrOper.idCode = ''
}
