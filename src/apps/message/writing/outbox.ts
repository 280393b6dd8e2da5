import { reactive } from 'vue'
import { onAppShow } from '@/kit/lifecycle'
import { push } from '@/kit/push'
import { randomId } from '@/kit/randomId'
import { storage } from '@/kit/storage'
import { deleteNoticeContent, sendMessage, type Message, type MessageToSend, type Topic } from '@/model/messages'
import { getBeingId, type UserRecord } from '@/model/objects'
import { $utils } from '@/services'
import { isRefusal, showFailure } from '@/services/failure'
import { QNMsgService } from '@/services/chat/messageService'
import { clearOnSignOut } from '@/services/signOut'

const { DC, getSettingKey_person, qnLogs, uiService } = $utils

export interface Draft extends Omit<MessageToSend, 'preMessage' | 'clientId'> {
  preMessage: Message | null
}
/** Something that was written and isn't on the server yet. */
export interface Unsent extends Draft {
  clientId: string
  topic: string
  createTime: string
  /** waiting: for the network; refused: for the user */
  state: 'sending' | 'waiting' | 'refused'
}

const key = () => getSettingKey_person('message_unsent')
const unsent = reactive<Unsent[]>([])
let isKnown = false
const keep = () => (unsent.length ? storage.set(key(), unsent) : storage.remove(key()))
function take({ clientId }: Unsent) {
  const place = unsent.findIndex(one => one.clientId === clientId)
  if (place >= 0) unsent.splice(place, 1)
  keep()
}

clearOnSignOut(() => {
  storage.remove(key())
  unsent.length = 0
  isKnown = false
})

/** Sent twice, because nobody heard the first answer, it is still one message: the server knows its `clientId`. */
async function deliver({ clientId, topic, preMessage, receivers, isPrivate, content, tags }: Unsent) {
  const vars = {
    clientId,
    preMessage: preMessage && { idCode: preMessage.idCode },
    receivers,
    isPrivate,
    content,
    tags,
  }
  return (await uiService.executeBffAction(sendMessage, { object: { idCode: topic }, vars })).result
}

let isRunning = false
/** One after the other, so that they stand in the room as they were written. */
async function run() {
  if (isRunning) return
  isRunning = true
  for (let next; (next = unsent.find(({ state }) => state === 'sending'));) {
    try {
      const message = await deliver(next)
      QNMsgService.hear(message)
      take(next)
    } catch (error) {
      showFailure(error, '发送失败')
      if (isRefusal(error)) next.state = 'refused'
      else for (const one of unsent) if (one.state === 'sending') one.state = 'waiting'
    }
  }
  isRunning = false
}

/** Sends what had to wait, also since before the app was closed. */
function wake() {
  if (!DC.getSubject().logined) return
  if (!isKnown) unsent.push(...(storage.get<Unsent[]>(key()) ?? []))
  isKnown = true
  for (const one of unsent) if (one.state === 'waiting') one.state = 'sending'
  void run()
}
push.onConnect(wake)
onAppShow(wake)

/** Messages on their way to the server. They stay here until it has them, or until the user gives them up. */
export const outbox = {
  wake,
  of: ({ idCode }: Pick<Topic, 'idCode'>) => unsent.filter(({ topic }) => getBeingId(topic) === getBeingId(idCode)),
  post({ idCode }: Pick<Topic, 'idCode'>, draft: Draft) {
    unsent.push({
      ...draft,
      clientId: randomId(),
      topic: idCode,
      createTime: new Date().toISOString(),
      state: 'sending',
    })
    keep()
    void run()
  },
  resend(message: Unsent) {
    message.state = 'sending'
    void run()
  },
  /** Nothing of it stays on the server. */
  drop(message: Unsent) {
    take(message)
    dropContent(message)
  },
}

export function dropContent({ content: { idCode } }: Pick<Draft, 'content'>) {
  if (!idCode) return
  uiService
    .executeBffAction(deleteNoticeContent, { object: { idCode } })
    .catch(error => qnLogs.log('删除消息内容出错', error))
}

/** As it will stand in the room. */
export const toShown = ({
  clientId,
  topic,
  createTime,
  preMessage,
  receivers,
  isPrivate,
  content,
}: Unsent): Message => ({
  idCode: clientId,
  idx: Infinity,
  topic: { idCode: topic },
  creator: DC.getSubject(),
  createTime,
  preMessage: preMessage ?? undefined,
  sendTos: receivers as UserRecord[],
  isPrivate,
  content,
})
