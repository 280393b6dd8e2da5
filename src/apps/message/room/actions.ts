import { whileLoading } from '@/components/page/underMark'
import type { PageHandle } from '@/kit/pages'
import { clipboard } from '@/kit/clipboard'
import { modal, toast } from '@/kit/voices'
import { blockMessages, cancelMessages, forwardMessages, type Message, type Topic } from '@/model/messages'
import { asRead } from '@/model/markdown'
import { isClass } from '@/model/objects'
import { SYSTEM_USER } from '@/model/partners'
import { messageToSubEvent } from '@/model/things'
import { $utils } from '@/services'
import { answerOf, showDialog } from '@/services/dialogs'
import { chooseListeners, type Receivers } from '@/apps/user/contacts/dialogs'
import { chooseTopic } from '../groups/dialogs'
import { sendsAnyway } from '../writing/sendsAnyway'
import { Failure } from '@/services/failure'

const { uiService } = $utils

type OneMessage = { object: Pick<Message, 'idCode'> }

async function change(code: typeof cancelMessages, { object }: OneMessage) {
  const vars = { messageList: [{ idCode: object.idCode }] }
  await whileLoading(() => uiService.executeBffAction(code, { vars }), '执行中...')
}
export const cancelMessage = (params: OneMessage): Promise<void> => change(cancelMessages, params)

export async function blockMessage(params: OneMessage): Promise<void> {
  const { confirm } = await modal({ title: '询问', content: '确定要屏蔽此消息吗?' })
  if (confirm) await change(blockMessages, params)
}

/** What somebody wrote becomes a task of the event whose people talk here. */
export async function forwardAsTask({ object }: OneMessage): Promise<void> {
  const message = { object: { idCode: object.idCode } }
  await whileLoading(() => uiService.executeBffAction(messageToSubEvent, message), '执行中...')
  toast('已添加到任务列表')
}

export async function copyMessage({ object }: { object: Message }): Promise<void> {
  if (!object?.content) throw new Failure('未指定消息内容')
  const { creator, content } = object
  await clipboard.write(isClass(creator, SYSTEM_USER) ? asRead(content.text) : content.text)
  toast('已复制')
}

interface Choosing {
  object: Topic
  vars: Receivers
}
/** Whom a message is for. Rejects when the user leaves it open. */
export const choosPerson = ({ object, vars }: Choosing): Promise<Receivers> =>
  answerOf(chooseListeners, { object, vars })

/** Brings a message, or all that are named, to another room. Rejects when the user leaves it open. */
export async function forwardMessage({ object, vars }: Forwarding): Promise<Topic> {
  const { topic } = await answerOf(chooseTopic, {})
  const messages = vars?.messages ?? [object!]
  const about = messages.flatMap(({ content }) => content.relatedTos)
  if (!(await sendsAnyway(about, { topic }))) return Promise.reject()
  const messageList = messages.map(({ idCode }) => ({ idCode }))
  const forwarded = { object: { idCode: topic.idCode }, vars: { messageList } }
  await whileLoading(() => uiService.executeBffAction(forwardMessages, forwarded), '执行中...')
  toast('已转发')
  return topic
}
interface Forwarding {
  sender?: PageHandle | null
  object?: Message
  vars?: { messages?: Message[] }
}

/** The messages that were forwarded together. */
export async function browseRelatedTos({ sender, object }: Omit<Browsing, 'events'>): Promise<void> {
  const view = { viewPath: 'message/dialogs/DlgRelatedTos', title: '关联消息列表' } as const
  showDialog(sender, { size: 'large' }, { object, view })
}

interface Browsing {
  sender?: PageHandle | null
  object: Message
  events: { clickMessage(message: Message): unknown }
}
/** A message with all that it answers. */
export async function browseMessageGroup({ sender, object, events }: Browsing): Promise<void> {
  const view = { viewPath: 'message/dialogs/DlgPreMessageList', title: '引用消息列表' } as const
  showDialog(sender, { size: 'large' }, { object, view, events })
}
