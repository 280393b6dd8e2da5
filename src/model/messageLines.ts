import { asRead } from './markdown'
import { MessageClass, type Message } from './messages'
import { isClass } from './objects'
import { SYSTEM_USER } from './partners'

type Said = Pick<Message, 'classCodes' | 'creator' | 'content'>

const TOLD = [MessageClass.Cancel, MessageClass.Block, MessageClass.System]

/** The line that a message leaves when nobody reads it any more, or that it is by itself; empty for all others. */
export function stateLine(message: Said, isMine: boolean, name = message.creator?.name ?? ''): string {
  if (isClass(message, MessageClass.Cancelled)) return `${isMine ? '你' : `“${name}”`}撤回了一条消息`
  if (isClass(message, MessageClass.Blocked)) return '该消息已被屏蔽'
  return TOLD.some(classCode => isClass(message, classCode)) ? message.content.text : ''
}

/** What was written, for places that draw no marks. People may mean the stars that they type; a program makes words bold. */
export const plainText = ({ creator, content: { text } }: Pick<Message, 'creator' | 'content'>) =>
  isClass(creator, SYSTEM_USER) ? asRead(text.replace(/\*\*(.+?)\*\*/g, '$1')) : text

/** One line that says in the list of rooms what somebody wrote. */
export function previewLine(message: Said, isMine: boolean, isPair: boolean): string {
  const state = stateLine(message, isMine)
  if (state) return state
  const { attachments, links, relatedTos } = message.content
  const said =
    plainText(message).trim().split('\n')[0] ||
    (attachments.length ? `[附件] ${attachments[0]!.filename}` : '') ||
    links[0]?.title ||
    `[卡片] ${relatedTos[0]?.title ?? ''}`
  return isPair || isMine ? said : `${message.creator?.name ?? ''}：${said}`
}
