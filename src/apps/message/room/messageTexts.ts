import { plainText, stateLine } from '@/model/messageLines'
import { type Inbox, type Message, type Topic } from '@/model/messages'
import { getBeingId, isClass, type UserRecord } from '@/model/objects'
import { $utils } from '@/services'

const { DC, QNUserCache } = $utils

const MARKDOWN = [
  /^#/,
  /^[-*+] /,
  /^\d+\./,
  /\[.+?\]\(.+?\)/,
  /\*\*.+?\*\*|__.+?__/,
  /\*[^*\s].*?\*/,
  /```.+?```/,
  /`.+?`/,
]

/** A text that was written with marks: headings, lists, bold words, links. */
export const isMarkdown = (text: string) => text.split('\n').some(line => MARKDOWN.some(mark => mark.test(line)))

/** What ends a sentence, or closes a bracket that was open before, isn't part of it. */
const ADDRESS = /(https?:\/\/(?:[\w/#=&-]|[.~:%?[\]!$'*+,;@]+(?=[\w/#=&(-])|\([\w.~:/%?#[\]!$&'*+,;=@-]*\))+)/
/** A plain text with the addresses in it: every second part is one. */
export const withAddresses = (text: string) => text.split(ADDRESS)

/** A card shows the text as well. */
export const hasCard = ({ content: { tag, relatedTos } }: Pick<Message, 'content'>) => !!tag || relatedTos.length > 0

/** A task, say, and not somebody's words. */
export const isThing = (message: Pick<Message, 'classCodes'>) =>
  DC.Icon_message.some(({ classCode }) => isClass(message, classCode))

export const isMine = ({ creator }: Pick<Message, 'creator'>) => creator?.idCode === DC.getSubject().idCode

/** As the user knows people, or as the message brought them. */
export const nameOf = (user?: UserRecord | null) => QNUserCache.getUserName(user) || user?.name || ''
export const avatarOf = (user?: UserRecord | null) => {
  const avatar = QNUserCache.getUserAvatar(user) || user?.avatar
  return QNUserCache.isDefaultAvatar(avatar) ? undefined : avatar
}

/** The line that stands in place of a message; empty for most. */
export const stateOf = (message: Message) => stateLine(message, isMine(message), nameOf(message.creator))

/** What a message says, in one line. */
export function lineOf(message: Message): string {
  const { attachments, links, relatedTos } = message.content
  if (isThing(message)) return '[卡片]'
  const [first] = plainText(message).trim().split('\n')
  return first || (attachments.length ? '[附件]' : links[0]?.title || (relatedTos.length ? '[卡片]' : ''))
}
export function quoteOf(message: Message): string {
  const state = stateOf(message)
  if (state) return state
  const said = lineOf(message)
  return `${nameOf(message.creator)}${said && `:${said}`}`
}

export const receiversOf = ({ isPrivate, sendTos }: Pick<Message, 'isPrivate' | 'sendTos'>) =>
  sendTos.length ? `${isPrivate ? '密聊' : ''}@:${sendTos.map(nameOf).join(',')}` : ''

/** Whom an answer to a private message goes to: everybody in it but the user. */
export const answeredTo = ({ creator, sendTos }: Message): UserRecord[] =>
  [...[...sendTos].reverse(), ...(creator ? [creator] : [])].filter(({ idCode }) => idCode !== DC.getSubject().idCode)

const CALL_MARK = '📞 '
export const titleOf = ({ other, topic }: Pick<Inbox, 'other' | 'topic'>) =>
  other ? CALL_MARK + nameOf(other) : (topic.title ?? '')

export const sameTopic = (one: Pick<Topic, 'idCode'>, other: Pick<Topic, 'idCode'>) =>
  getBeingId(one) === getBeingId(other)
