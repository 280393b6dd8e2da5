import type {
  Attachment,
  ContentLink,
  DEvent,
  EventSettings,
  Invitation,
  ObjectLink,
  PreEvent,
  TemplateFlags,
  TitleContent,
} from './events'
import type { Based } from './based'
import type { CheckList } from './checkList'
import { bff, func, query } from './codes'
import type { Comment } from './comments'
import type { ObjectRecord, UserRecord } from './objects'
import type { ScheduleRules } from './schedules'

interface TenantVars {
  _tenant?: { idCode: string }
}
export interface NewVars extends TenantVars {
  /** its maker is about to write it: until he saves that, no list shows it */
  isUnsaved?: boolean
}

/** The event doesn't exist, or the user may not see it: which of the two, nobody is told. */
export const EVENT_NOT_FOUND = 'event.notFound'
export const ITEM_NOT_FOUND = 'item.notFound'

/** Making events. */
export const newDraft = bff<NewVars, DEvent>('kelbo.base.settings.bff.event.newDraft')
export const newEvent = bff<NewVars & { isProject?: boolean }, DEvent & Refused>('kelbo.base.settings.bff.event.new')
export const newFlowTask = bff<TenantVars & { isProject?: boolean }, DEvent & Refused>(
  'kelbo.config.eventflow.bff.event.newFlowTask',
)
export const newConference = bff<NewVars, DEvent>('kelbo.config.conference.bff.new')
export const newTemplate = bff<TenantVars, DEvent>('kelbo.base.settings.bff.event.template.new')
export const applyTemplateInfo = bff<{
  object: { idCode: string }
  template?: { idCode?: string }
  templateInfo: { idCode?: string }
}>('kelbo.config.event.template.bff.applyWithInfo')
export const setAsRoot = bff<TenantVars & { keepRefer?: boolean }>('kelbo.base.settings.bff.event.root2')
export const queryDrafts = query<{ subjectId: string }, DEvent>('morvane.config.DEvent.mobile.event-draft-list')
export const deleteEvent = bff<void>('kelbo.base.settings.bff.event.delete')

/** A refusal inside an answer that otherwise succeeded. */
export interface Refused {
  error?: { code?: string; message?: string }
}
/** Several things went elsewhere, without those that are gone. */
export interface Brought extends Refused {
  missing?: string[]
}

/** Reading events, in several depths. */
export const getEventSelf = bff<unknown, DEvent>('kelbo.base.settings.bff.event.getEventSelf')
export const getEventAuth = bff<unknown, EventAuth>('kelbo.base.settings.bff.event.getEventAuth')
export const getEventTemplateAuth = bff<unknown, Pick<DEvent, '_templateSettings'>>(
  'kelbo.base.settings.bff.event.getEventTemplateAuth',
)
export const getEventContentLinks = bff<unknown, { contentLinks: ContentLink[] }>(
  'kelbo.base.settings.bff.event.getEventContentLinks',
)
export const getEventContentLinksByPage = bff<
  { object: { idCode: string }; from: number; size: number },
  { contentLinks: ContentLink[] }
>('kelbo.base.settings.bff.event.getEventContentLinksByPage')
export const getEventDetail = bff<unknown, DEvent>('kelbo.base.settings.bff.event.getEventDetail')
export const getTemplateDetail = bff<unknown, DEvent>('kelbo.base.settings.bff.event.getTemplateDetail')
export const getSnapshotDetail = bff<unknown, DEvent>('kelbo.base.settings.bff.event.getSnapshotDetail')
export const getTemplateSettings = bff<unknown, TemplateFlags>('kelbo.config.event.template.bff.getSettings')
export const queryEventInfo = query<{ idCode: string }, DEvent>('kelbo.base.settings.event-info')
/** What people have signed, or are asked about, that would go with an event or a content. */
export const queryAgreements = bff<void, { name: string; count: number }[]>('kelbo.base.settings.bff.event.agreements')
export const querySubEvent = query<{ idCode: string }, DEvent>('kelbo.base.settings.content.subEvent-detail')
export const queryEventForTree = query<{ idCode: string }, DEvent>('kelbo.base.settings.event-for-tree')
export const queryEventsForTree = query<{ subjectId: string }, DEvent>('kelbo.base.settings.events-for-tree')
export const queryResult = query<{ idCode: string }, TitleContent>('kelbo.base.settings.content.result-detail')
export const queryEventMembers = query<{ idCode: string }, DEvent>('kelbo.base.settings.event-members')
export const getInvitations = bff<unknown, Invitation[]>('kelbo.base.settings.bff.event.member.getInvitations')

export type EventAuth = Pick<DEvent, '_settings' | '_templateSettings' | '_contentSettings'>

/** A line of a task list, check list or list of requirements. */
export interface ListItem extends ObjectRecord {
  index?: number
  /** made a moment ago and still without its first words; others don't show it yet */
  newEditing?: boolean
  /** its list */
  source?: { idCode: string }
  /** tasks and requirements are events of their own, check items only when they refer to one */
  event?: DEvent
  /** of check items: 1 is ticked */
  state?: number
  attachments?: Attachment[]
  links?: ObjectLink[]
}

export interface ItemList {
  idCode: string
  classCodes?: string[]
  items: ListItem[]
  /** another one whenever anything in the list is another */
  digest?: string
  /** it is as the asker has it already, so its items aren't sent again */
  isKnown?: boolean
}
interface NewItemVars {
  parentEvent?: { idCode: string }
  title?: string
  index?: number | null
}
/** Where each one stands by now: a move may need numbers that lie further apart. */
export interface Numbered {
  idCode: string
  index: number
}

/** A move into another list names it as `source`, and some callers name the item in `object`. */
export interface ItemIndexVars {
  index: number
  object?: { idCode: string }
  source?: { idCode: string }
}

/** Thousands of tasks are opened again and again: whoever has them names their digest. */
export const querySubEventList = query<{ idCode: string; known?: string }, ItemList>(
  'kelbo.base.settings.content.subEventList-detail',
)
export const queryRequirements = query<{ idCode: string }, ItemList>(
  'kelbo.config.requirement.content.requirementList-detail',
)
export const getCheckList = bff<{ filter?: { state?: number } }, CheckList>(
  'kelbo.config.checkList.bff.content.checkList.getDetail',
)
export const addSubEventItem = bff<NewItemVars, ListItem>('kelbo.base.settings.bff.content.subEventItem.add')
export const deleteSubEventItem = bff<void>('kelbo.base.settings.bff.content.subEventItem.delete')
export const setSubEventItemTitle = bff<{ text: string } & Based<{ text: string }>, ListItem>(
  'kelbo.base.settings.bff.content.subEventItem.setTitle_only',
)
export const setSubEventItemIndex = bff<ItemIndexVars, Numbered[] | undefined>(
  'kelbo.base.settings.bff.content.subEventItem.setIndex',
)

interface Checked {
  state?: number
  title?: string
}
export const addCheckItem = bff<NewItemVars, ListItem>('kelbo.config.checkList.bff.content.checkItem.add')
export const setCheckItem = bff<Checked & Based<Checked>, ListItem | undefined>(
  'kelbo.config.checkList.bff.content.checkItem.set',
)
export const deleteCheckItem = bff<void>('kelbo.config.checkList.bff.content.checkItem.delete')
export const setCheckItemIndex = bff<{ index: number }, Numbered[] | undefined>(
  'kelbo.config.checkList.bff.content.checkItem.setIndex',
)
export const moveCheckLists = bff<unknown, Brought>('kelbo.config.checkList.bff.content.checkList.moveList')
export const copyCheckLists = bff<unknown, Brought>('kelbo.config.checkList.bff.content.checkList.copyList')

export const addRequirement = bff<NewItemVars, ListItem>('kelbo.config.requirement.bff.content.requirement.add')
export const deleteRequirement = bff<void>('kelbo.config.requirement.bff.content.requirement.delete')
export const setRequirementTitle = bff<{ text: string } & Based<{ text: string }>>(
  'kelbo.config.requirement.bff.content.requirement.setTitle',
)
export const finishRequirement = bff<void>('kelbo.config.requirement.bff.content.requirement.finish')
export const unfinishRequirement = bff<void>('kelbo.config.requirement.bff.content.requirement.unfinish')

export type ResultLink = ContentLink<Partial<TitleContent>> & {
  visible?: boolean
  /** somebody has said something about it that the user hasn't read */
  hasNewMessage?: boolean
}
export const queryResults = query<{ idCode: string }, { contentLinks: ResultLink[] }>(
  'kelbo.base.settings.event-result-list',
)
/** What people say about a content. Whoever asks has read it. */
export const queryLinkMessages = query<{ idCode: string }, Comment>('kelbo.base.settings.contentLink-messages')
export const addResult = bff<{ title?: string }, { focusId: string }>('kelbo.base.settings.bff.content.result.add')
export const saveResult = bff<{ object: TitleContent } & Based<TitleContent>, TitleContent>(
  'kelbo.base.settings.bff.content.result.save',
)
export const saveResultAttachments = bff<{ object: TitleContent }>(
  'kelbo.base.settings.bff.content.result.saveAttachments',
)
/** `object` is a result or an event's title content, with its whole list of links. */
export const saveResultLinks = bff<
  { object: { idCode: string; links: ObjectLink[] } } & Based<{ links: ObjectLink[] }>
>('kelbo.base.settings.bff.content.result.saveLinks')
/** `ifEmpty`: it stays when somebody has begun to use it. */
export const deleteResult = bff<{ ifEmpty?: boolean }>('kelbo.base.settings.bff.content.result.delete')

export const getLinkDetail = bff<unknown, ContentLink>('kelbo.base.settings.bff.contentLink.getLinkDetail')
/** The tag of what the page of a content that came in a message offers for its event. */
export const MESSAGE_CONTENT_MENU = 'Mobile_DEvent_Message_Opers'
/** The event that holds a content. */
export const queryLinkSource = query<{ idCode: string; subjectId: string }, Pick<ContentLink, 'idCode' | 'source'>>(
  'kelbo.base.settings.contentLink-source-brief',
)
/** The same with everything that the event holds. */
export const queryLinkInEvent = query<{ idCode: string; subjectId: string }, ContentLink & { source: DEvent }>(
  'kelbo.base.settings.contentLink-source-detail',
)
export const setLinkTitle = bff<{ title: string } & Based<{ title: string }>>(
  'kelbo.base.settings.bff.contentLink.setTitle',
)
export const setLinkIndex = bff<{ index: number }, Numbered[] | undefined>(
  'kelbo.base.settings.bff.contentLink.setIndex',
)
export const setLinkPrivate = bff<{ isPrivate: number; whiteList: UserRecord[] }>(
  'kelbo.base.settings.bff.contentLink.setPrivate',
)
export const lockLink = bff<void>('kelbo.base.settings.bff.contentLink.lock')
export const unlockLink = bff<void>('kelbo.base.settings.bff.contentLink.unlock')
export const deleteContent = bff<unknown>('kelbo.base.settings.bff.content.delete')

export interface EventText {
  title?: string
  content?: Partial<TitleContent>
}
export const saveEventContent = bff<EventText & Based<EventText>, DEvent>('kelbo.base.settings.bff.event.saveContent')
/** Has the server work out anew how an event stands. */
export const updateEventState = bff<unknown>('kelbo.base.settings.bff.event.updateState')
export const saveTitleLinks = bff<{ object: { idCode: string; links: ObjectLink[] } } & Based<{ links: ObjectLink[] }>>(
  'kelbo.base.settings.bff.event.saveTitleContent',
)
export const publishEvent = bff<void>('kelbo.base.settings.bff.event.public')
export const unpublishEvent = bff<void>('kelbo.base.settings.bff.event.unpublic')
interface EventSwitches {
  settings: EventSettings
  level?: number
}
export const setEventSettings = bff<EventSwitches & Based<EventSwitches>>('kelbo.base.settings.bff.event.setSettings')
/** The cover, which the event's creator alone chooses. */
export const setEventIcon = bff<{ iconImageUrl: string }>('kelbo.base.settings.bff.event.setIcon')
/** Makes it one of the pictures in the event's text, which is the object here. */
export const setCover = bff<{ attachment: { idCode: string } }>('kelbo.base.settings.bff.titleContent.setCover')
export const setEventTitle = bff<void>('kelbo.base.settings.bff.event.setTitle')
export const finishEvent = bff<unknown, DEvent>('kelbo.base.settings.bff.event.finish')
export const unfinishEvent = bff<unknown, DEvent>('kelbo.base.settings.bff.event.unfinish')

interface Span {
  startTime?: string | null
  endTime?: string | null
}
/** A span of time, or all that there is to say about an event's time. */
export const setTimeSection = func<(Span & Based<Span>) | (ScheduleRules & Based<ScheduleRules>)>(
  'schedule.content-schedule.set',
)
/** One row each: a link with this user's reminder, and a bare content. */
export const queryLinkDetail = query<{ idCode: string }, ContentLink>('kelbo.base.settings.contentLink-detail')
export const queryContentDetail = query<{ idCode: string }, Record<string, unknown>>(
  'kelbo.base.settings.eventContent-detail',
)
export const addSchedule = bff<unknown, ContentLink>('morvane.config.schedule.addScheduleContent')
export const setPreEvents = bff<{ bulkAdd?: PreEvent[]; bulkDel?: PreEvent[] }>(
  'kelbo.base.settings.bff.content.bulkSetPreEvents',
)

export interface FilesToCopy {
  content?: { idCode?: string }
  attachments?: Pick<Attachment, 'idCode'>[]
  /** they wait for the end of an editor */
  cached?: boolean
}
export const copyAttachments = bff<unknown, Attachment[]>('morvane.config.osm.bff.copy')
/** The grid names the file in `object`, the menu at the top. */
export const renameAttachment = bff<
  {
    object?: { idCode: string; filename: string }
    idCode?: string
    filename?: string
  } & Based<{ filename: string }>
>('morvane.config.osm.bff.rename')
