import { whileLoading } from '@/components/page/underMark'
import type { PageHandle } from '@/kit/pages'
import { toast } from '@/kit/voices'
import { pullTopic, sendMessage as send, type Message, type MessageToSend, type Topic } from '@/model/messages'
import type { ObjectRecord } from '@/model/objects'
import { $utils } from '@/services'
import { answerOf } from '@/services/dialogs'
import { Failure } from '@/services/failure'
import { QNMsgService } from '@/services/chat/messageService'
import { receiversOf } from '../room/messageTexts'
import { chooseReceivers } from '../groups/dialogs'
import { outbox } from './outbox'
import { sendsAnyway } from './sendsAnyway'

const { uiService, viewService } = $utils

interface SendParams {
  object: Pick<Topic, 'idCode'>
  vars: MessageToSend
}
/** A message to a room. Its receivers may be members of the room. */
export async function sendMessage({ object, vars }: SendParams): Promise<Message> {
  const receivers = (vars.receivers ?? []).map(receiver => receiver.user ?? receiver)
  const params = { object: { idCode: object.idCode }, vars: { ...vars, receivers } }
  const { result } = await uiService.executeBffAction(send, params)
  return result
}

type Said = Partial<Omit<MessageToSend, 'content'>> & { content: Partial<MessageToSend['content']> }

/** Each room gets its message once, also when the network fails between two of them. */
async function sendTo(topics: Pick<Topic, 'idCode'>[], { receivers = [], isPrivate = false, content }: Said) {
  const said = { text: '', links: [], attachments: [], relatedTos: [], ...content }
  const people = receivers.map(receiver => receiver.user ?? receiver)
  const draft = { preMessage: null, receivers: people, isPrivate, content: said, tags: [] }
  const outcomes = await whileLoading(
    () => Promise.all(topics.map(topic => outbox.post(topic, { ...draft }))),
    '发送中...',
  )
  // a refusal has been shown, and its message stays in its room
  if (outcomes.includes('refused')) return
  toast(outcomes.includes('waiting') ? '网络恢复后自动发送' : '发送成功')
}

/** A message to the people of an event, or to some of them. */
export async function sendToEvent({ object, vars }: { object: { idCode: string }; vars: Said }): Promise<void> {
  const { result: topic } = await uiService.executeBffAction(pullTopic, { object: { idCode: object.idCode } })
  if (!topic) throw new Failure('只有成员可以参与对话')
  await sendTo([topic], vars)
}

interface Sharing {
  sender: PageHandle
  object: ObjectRecord
}

/** Lets the user write about an event to partners or to a group. Rejects when he gives up. */
export async function shareEvent({ sender, object }: Sharing): Promise<void> {
  const { topic, persons } = await answerOf(chooseReceivers, { vars: { selectType: 'checkbox' } })
  const people = persons.map(({ user }) => user)
  if (!(await sendsAnyway([object], { topic, people }))) return Promise.reject()
  // whoever is ticked gets it, and of a group nobody else
  const title = people.length ? people.map(({ name }) => name).join('、') : topic?.title
  const secret = topic && receiversOf({ isPrivate: people.length > 0, sendTos: people })
  const { content } = await write(sender, { ...object, relatedTo: { title, secret } })
  const about = [{ idCode: object.idCode, classCodes: object.classCodes, title: object.title }]
  const said = { content: { ...content, relatedTos: about } }
  if (topic) return sendTo([topic], { ...said, receivers: people, isPrivate: people.length > 0 })
  await sendTo(await Promise.all(people.map(QNMsgService.getTopicPrivate)), said)
}

const write = (sender: PageHandle, object: object) =>
  new Promise<MessageToSend>((confirm, left) =>
    viewService.popupCard(
      sender,
      { viewPath: 'apps/durationevent/cards/CrdSendMessage', container: 'popupAuthContainer' },
      { object, events: { confirm, close: () => left() } },
    ),
  )
