import type { Based } from './based'
import { bff, func, query } from './codes'
import { TOPIC_CLASS } from './eventClasses'
import type { Attachment, ObjectLink } from './events'
import type { MessageCardRecord } from './messageCards'
import type { ObjectRecord, UserRecord } from './objects'

export const TopicClass = {
  Topic: TOPIC_CLASS,
  /** a room of two */
  Private: 'morvane.message.TopicPrivate',
  /** only administrators may write */
  Muted: 'morvane.message.TopicMuted',
  Knowledge: 'kelbo.admin.team.TopicKnowledge',
  /** where one member of an event talks with its assistant */
  System: 'morvane.message.TopicSystem',
  Member: 'morvane.message.TopicMember',
  Administrator: 'morvane.message.MemberOwner',
  Owner: 'morvane.message.MemberTopicOwner',
  MutedMember: 'morvane.message.MemberTopicMuted',
} as const

export const MessageClass = {
  Message: 'morvane.message.Message',
  Cancelled: 'morvane.message.MessageCancelled',
  Blocked: 'morvane.message.MessageBlocked',
  /** nobody's words: who has joined, and the like */
  System: 'morvane.message.MessageSystem',
  /** tells that another message was taken back or blocked */
  Cancel: 'morvane.message.MessageCancel',
  Block: 'morvane.message.MessageBlock',
  Content: 'morvane.message.NoticeContent',
  Receival: 'morvane.message.Receival',
  Inbox: 'morvane.message.Inbox',
  /** messages that were forwarded together */
  Collection: 'morvane.message.Collection',
} as const

export interface TopicMember extends ObjectRecord {
  user: UserRecord
}

/** A chat room. */
export interface Topic extends ObjectRecord {
  /** the event whose members talk here */
  bizObject?: { idCode: string }
  /** the room that this one was made in */
  parent?: { idCode: string }
  /** in a box: the event above a group, if the user may see it */
  project?: { idCode: string }
  members?: TopicMember[]
  /** the user's own box of the room */
  myBox?: Inbox[]
}

/** A user's box of one room. */
export interface Inbox extends ObjectRecord {
  topic: Topic
  topicId?: string
  /** the other one in a room of two */
  other?: UserRecord
  topped: boolean
  newCount: number
  /** what the last message says, and its place in the room: none is 0 */
  content: string
  last?: number
  _isNotice?: boolean
}

/** What a message says. */
export interface NoticeContent {
  idCode?: string
  classCodes?: string[]
  text: string
  links: ObjectLink[]
  attachments: Attachment[]
  relatedTos: ObjectRecord[]
  /** names the card that shows it */
  tag?: string
  data?: Partial<MessageCardRecord>
}

/** Messages of another room, as a message refers to them. */
export interface MessageCollection extends ObjectRecord {
  /** how it begins */
  lines?: string[]
}

export interface Message extends ObjectRecord {
  topic: Topic
  /** its place in the room; grows */
  idx: number
  content: NoticeContent
  preMessage?: Message
  sendTos: UserRecord[]
  /** only its sender and `sendTos` see it */
  isPrivate: boolean
  pushTitle?: string
  clientId?: string
}

/** What the composer hands over. */
export interface MessageToSend {
  /** the sender's own name for it: sent again under the same one, it is the same message */
  clientId?: string
  preMessage?: { idCode: string } | null
  receivers: (UserRecord & { user?: UserRecord })[]
  isPrivate: boolean
  content: NoticeContent
  /** what kind of answer it is */
  tags?: string[]
}

/** What tells a device of a new notice. */
export interface NoticePush {
  title: string
  /** a workspace, a group or an event that isn't as it was, or the receiver himself, whose partners are others */
  changes?: string
  /** the receiver was taken out of it */
  isOut?: boolean
}

/** A notice of one user, until he has dealt with it. */
export interface Receival extends ObjectRecord {
  message: Pick<Message, 'idCode' | 'creator' | 'createTime' | 'content' | 'pushTitle'>
  topic?: Pick<Topic, 'classCodes'>
  read: boolean
  /** 2: put aside for later */
  priority: number
}

/** A page of boxes, newest first, with all that are topped; `before` continues it. */
export const getInboxes = bff<
  { before?: string; size: number },
  { boxes: Inbox[]; topped: Inbox[]; isPageEnd: boolean; newCount: number }
>('morvane.config.message.bff.inbox.list')
/** The user's box of a room, once it has one. */
export const getInbox = bff<void, Inbox | null>('morvane.config.message.bff.inbox.get')
/** What the user has seen of a room: others may write meanwhile. Who doesn't say it means all. */
interface Seen {
  upTo?: number
}
export const hideInbox = func<Seen>('message.root.hideInbox')
export const topInbox = func('message.root.topInbox')
export const untopInbox = func('message.root.untopInbox')
export const readInbox = func<Seen>('bff-message.root.readInbox')

export interface MessagePage {
  /** oldest first */
  messages: Message[]
  olderRemain: boolean
  newerRemain: boolean
}
/** The latest messages of a room, those next to a place, or those round a message. */
export const getMessages = bff<{ before?: number; after?: number; around?: string }, MessagePage>(
  'morvane.config.message.bff.messages',
)
/** A message with everything that it quotes, oldest first. */
export const getPreMessages = bff<void, Message[]>('morvane.config.message.bff.preMessages')
export const sendMessage = bff<MessageToSend, Message>('morvane.config.bff.message.sendMessage')
export const cancelMessages = bff<{ messageList: { idCode: string }[] }>('morvane.config.message.bff.cancel')
export const blockMessages = bff<{ messageList: { idCode: string }[] }>('morvane.config.message.bff.block')

/** Who can't open one of these events, of some people or of all in a room. */
export const queryShutOut = query<{ events: string[]; topic?: string; users?: string[] }, UserRecord>(
  'kelbo.base.settings.message.shutOut',
)

/** Brings messages to another room, several as one collection. */
export const forwardMessages = bff<{ messageList: { idCode: string }[] }, Message>('morvane.config.message.bff.forward')
export const queryCollection = query<{ idCode: string }, { messages: Message[] }>(
  'morvane.query.tpl-im-message-collection',
)

/** An empty content, to which files are uploaded before the message is sent. */
export const addNoticeContent = bff<void, { idCode: string; classCodes: string[] }>(
  'kelbo.base.settings.message.noticeContent.add',
)
export const deleteNoticeContent = bff('kelbo.base.settings.message.noticeContent.del')

/** The room of an event's members; nothing for who isn't one. */
export const pullTopic = bff<unknown, Topic | undefined>('kelbo.base.settings.bff.event.topic.pullMsgTopic')
type OfEvent = { object?: { idCode: string }; userId: string }
/** The room where a member asks the event's assistant. */
export const pullSystemTopic = bff<OfEvent, Topic>('kelbo.base.settings.message.getSystemTopic')
export const sendLinkToTopic = bff<unknown, Message>('kelbo.base.settings.bff.contentLink.sendToTopic')
export const getPrivateTopic = func<unknown, Topic>('bff-message.root.getTopicPrivate')
type Chosen = { members: { user?: UserRecord; idCode?: string }[] }
/** Called for a room, the new one belongs to that. */
export const addTopic = func<Chosen & { title: string }, Topic>('bff-message.root.addTopic')
export const setTopic = func<{ title: string } & Based<{ title: string }>>('bff-message.root.setTopic')
export const addTopicMembers = func<Chosen>('bff-message.root.addTopicMember')
export const removeTopicMembers = func<Chosen>('bff-message.root.delTopicMember')
export const muteTopic = bff('morvane.config.message.bff.topic.mute')
export const unmuteTopic = bff('morvane.config.message.bff.topic.unmute')
type OneMember = { object: { idCode: string }; user: { idCode: string } }
export const muteMember = bff<OneMember>('morvane.config.message.bff.member.mute')
export const unmuteMember = bff<OneMember>('morvane.config.message.bff.member.unmute')
export const queryTopic = query<{ idCode: string }, Topic>('morvane.config.Message.topic-info')
interface PageOf {
  idCode: string
  from: number
  size: number
}
/** The rooms that belong to a room, newest first, as far as the user talks there. */
export const queryChildTopics = query<PageOf, Topic>('morvane.query.tpl-duration-event-topic-structure')
export const queryMembership = query<{ idCode: string }, TopicMember>('morvane.config.Message.topic.haveMember')
/** Somebody else in a room, by their being ids. */
export const queryTopicMember = query<{ topicId: string; userId: string }, TopicMember>(
  'morvane.config.Message.topic.member-info',
)

/** What a project's people can talk about. */
export interface TopEvent extends ObjectRecord {
  content: { idCode?: string; text?: string; attachments?: Attachment[] }
  members: { name?: string; classCodes?: string[] }[]
}
export const queryTopEvents = query<PageOf, TopEvent>('morvane.query.tpl-duration-event-top')

/** The notices that the user hasn't dealt with, newest first. */
export const queryNotices = query<{ from: number; size: number }, Receival>('morvane.config.Message.receivals-notice')
export const queryLastNotices = query<void, Receival>('morvane.config.Message.receivals-notice-last-unread')
/** `waits`: what it asks for isn't answered yet, so it stays. */
export const finishNotice = bff<void, { waits: boolean } | undefined>('kelbo.base.settings.message.done')
export const postponeNotice = bff<void, undefined>('kelbo.base.settings.message.later')
export const readNotices = func<{ receivals: { idCode: string }[] }>('bff-message.root.readMessage')

/** What the server offers for one message. */
export const MESSAGE_MENU = 'menu.right'
