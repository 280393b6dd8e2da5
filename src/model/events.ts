import type { ActionRecord, ViewPath } from './actions'
import { EventClass } from './eventClasses'
import { isClass, type ObjectRecord, type UserRecord } from './objects'
import type { MemberRecord } from './teams'

export interface EventMember extends MemberRecord {
  idCode: string
  /** the group through which he came */
  source?: { memberOf?: { name?: string } }
  /** his work in the event is done */
  finished?: boolean
}

export interface Invitation {
  idCode: string
  classCodes?: string[]
  remarkName?: string
  user?: UserRecord
}

export interface Attachment {
  idCode: string
  classCodes?: string[]
  /** where its bytes lie */
  key?: string
  fileType?: string
  filename?: string
  fileext?: string
  previewUrl?: string
  thumbnail?: string
  size?: number
  uploader?: UserRecord
  uploadTime?: string
  remark?: string
  content?: { idCode: string; lastModifyTime?: string; lastModifyUser?: UserRecord }
}

export interface ObjectLink {
  idCode: string
  classCodes?: string[]
  src?: string
  title?: string
  remark?: string
  thumbnail?: string
}

/** The event's own text. `text` is plain, or the JSON text of a rich document. */
export interface TitleContent extends ObjectRecord {
  text?: string
  attachments?: Attachment[]
  links?: ObjectLink[]
  lastModifyUser?: UserRecord
  _commentCount?: number
}

/** What the signed-in user may do, in lists by key. */
interface GrantedActions {
  /** granted function codes */
  option?: ActionRecord[]
  /** kinds of content that may be added */
  'cmd.content'?: ActionRecord[]
  'cmd.action'?: ActionRecord[]
  /** kinds of content to show */
  'option.eventContent'?: ActionRecord[]
  'style.tag'?: ActionRecord[]
}

interface LinkSettings {
  /** the card that draws the content; without it the link isn't shown */
  detailCard?: { viewPath: ViewPath }
  option?: ActionRecord[]
}

/** One content in the ordered list of an event. */
export interface ContentLink<Content = Record<string, unknown>> extends ObjectRecord {
  contentClassCode?: string
  /** a fractional order number, so that a move writes one link only */
  index?: number
  content?: Content & { idCode: string; classCodes?: string[] }
  source?: Partial<DEvent> & { idCode: string }
  _created_by?: string
  /** true: editable; exactly false: locked for everybody */
  writeable?: boolean | null
  readonly?: boolean
  /** a value of `Visibility` */
  isPrivate?: number
  whiteList?: UserRecord[]
  _settings?: LinkSettings
}

export interface EventSettings {
  allowEnterChildren?: boolean
  allowJoinBySelf?: boolean
  allowComment?: boolean
}

export interface TemplateFlags {
  noCreateSubevent?: boolean
  noManualFinish?: boolean
  noSetTitle?: boolean
  noSetMember?: boolean
  noTools?: boolean
  noSetSubeventTemplate?: boolean
  showWebViewOnMobile?: boolean
}

export interface PreEvent {
  /** absent in a new one */
  idCode?: string
  linkType?: string
  pre: { idCode: string }
  post: { idCode: string }
}

export interface EventParent {
  /** empty in a record that says that the event has none any more */
  idCode?: string
  title?: string
  classCodes?: string[]
  tenant?: { idCode: string }
  parent?: EventParent
}

type UserRow = { user: UserRecord }

/**
 * A project, task, draft, conference, meeting, template or snapshot: one record, told apart by its class codes. The
 * server sends it in several depths, and the client merges what arrives into the record that it shows.
 */
export interface DEvent extends ObjectRecord {
  tenant?: { idCode: string; name?: string; logo?: string; brief?: string; logoStyle?: number }
  root?: EventParent
  parent?: EventParent
  /** 0 to 4 */
  level?: number
  settings?: EventSettings
  content?: TitleContent
  contentLinks?: ContentLink[]
  _subEventLinks?: ContentLink[]
  /** 0 lets loaders skip the links */
  _linkCount?: number

  members?: EventMember[]
  invitations?: Invitation[]
  /** the members of list rows, whose `members` aren't loaded */
  _memberCount?: { count: number }
  _owner?: UserRow[]
  _executor?: UserRow[]
  leader?: UserRow

  _settings?: GrantedActions
  _contentSettings?: { option?: ActionRecord[] }
  _templateSettings?: TemplateFlags
  defaultTemplate?: { idCode?: string }
  defaultTemplateInfo?: { idCode?: string; title?: string }

  iconImageUrl?: string
  _thumbnails?: string[]
  auxes?: { idCode: string; classCodes?: string[]; owners?: UserRow[] }[]
  /** those to whom it belongs, where that is asked for */
  owners?: UserRow[]
  _lastSnapshot?: { idCode?: string; classCodes?: string[] }
  source?: { idCode: string }
  serialNo?: string
  tags?: { idCode?: string; title: string }[]
  /** the events that have to end before this one starts */
  pres?: PreEvent[]
  _hasSubEventList?: number
  _hasResult?: number
  _totalChildren?: number
  _finishedChildren?: number

  /** The rest is the client's own. A value of the load states, and the text shown meanwhile. */
  _loadState?: number
  _loadContent?: string
  _loadColor?: string
  _memberLoaded?: boolean
  _settings_local?: Record<string, unknown>
  _needInit?: boolean
  _notEmpty?: boolean
}

/** Whether the option list of an event or content link holds the function code. Without settings nothing is granted. */
export const isGranted = (object: { _settings?: { option?: ActionRecord[] } } | null | undefined, code: string) =>
  !!object?._settings?.option?.some(option => option.functionCode === code)

/** Whether the server has said what the user may do with an event, and not this. */
export const isDenied = (event: Pick<DEvent, '_settings'> | null | undefined, code: string) =>
  !!event?._settings?.option && !isGranted(event, code)

/** Nothing is left to do in it: it was finished, or closed without being agreed on. */
export const isOver = (event: Pick<ObjectRecord, 'classCodes'> | null | undefined) =>
  [EventClass.Finished, EventClass.Closed].some(over => isClass(event, over))
