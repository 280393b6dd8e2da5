import { computed, onBeforeUnmount, reactive, ref, shallowRef } from 'vue'
import { PushType_Message_ClassCodes, PushType_Message_New } from '@/model/constants'
import {
  getMessages,
  sendMessage,
  type Message,
  type MessagePage,
  type MessageToSend,
  type Topic,
} from '@/model/messages'
import { $utils } from '@/services'
import { QNMsgService } from '@/services/messageService'
import { merged, sameMessage } from './messageOrder'

const { uiService, qnLogs } = $utils

/**
 * The messages of one room, oldest first, as one stretch of the whole. It ends at the latest message, unless the user has
 * jumped back to an old one: then newer ones load below it, and what is pushed meanwhile has no place yet.
 */
export function useRoom(topic: Topic) {
  const messages = shallowRef<Message[]>([])
  const remain = reactive({ older: false, newer: false })
  const isLoading = ref(false)
  const isOffline = ref(false)

  const ask = async (vars: { before?: number; after?: number; around?: string } = {}) =>
    (await uiService.executeBffAction(getMessages, { object: { idCode: topic.idCode }, vars })).result

  function take(page: MessagePage) {
    messages.value = page.messages
    Object.assign(remain, { older: page.olderRemain, newer: page.newerRemain })
  }

  const read = () => QNMsgService.readInbox(topic).catch(error => qnLogs.log('标记已读出错', error))

  /** The latest messages. Rejects when the user may not be here; without a network, what this device has seen serves. */
  async function open() {
    isLoading.value = true
    try {
      const page = await ask()
      take(page)
      isOffline.value = false
      void QNMsgService.keepMessages(topic, page.messages)
      void read()
    } finally {
      isLoading.value = false
    }
  }
  async function openStored() {
    messages.value = await QNMsgService.storedMessages(topic).catch(() => [])
    isOffline.value = true
  }

  async function load(direction: 'older' | 'newer') {
    const [edge] = direction === 'older' ? messages.value : messages.value.slice(-1)
    if (isLoading.value || !remain[direction] || !edge) return
    isLoading.value = true
    try {
      const page = await ask(direction === 'older' ? { before: edge.idx } : { after: edge.idx })
      messages.value = merged(messages.value, page.messages)
      remain[direction] = direction === 'older' ? page.olderRemain : page.newerRemain
    } catch (error) {
      qnLogs.log('加载消息出错', error)
    } finally {
      isLoading.value = false
    }
  }

  /** Makes sure that a message stands in the stretch. False when the user can't read it any more. */
  async function reach({ idCode }: Pick<Message, 'idCode'>): Promise<boolean> {
    if (messages.value.some(sameMessage({ idCode }))) return true
    const page = await ask({ around: idCode }).catch(() => undefined)
    if (!page?.messages.some(sameMessage({ idCode }))) return false
    take(page)
    return true
  }

  function hear(message: Message, type: string) {
    if (type === PushType_Message_ClassCodes)
      messages.value = messages.value.map(known => (sameMessage(message)(known) ? message : known))
    if (type !== PushType_Message_New || remain.newer) return
    messages.value = merged(messages.value, [message])
    void QNMsgService.keepMessages(topic, [message])
    void read()
  }
  /** A connection that was gone may have lost some; what lies above them doesn't move. */
  async function catchUp() {
    const last = messages.value.at(-1)
    if (isOffline.value || !last) return open().catch(() => undefined)
    if (remain.newer) return
    remain.newer = true
    await load('newer')
    if (remain.newer) await open().catch(() => undefined)
  }
  onBeforeUnmount(QNMsgService.follow(topic, hear, catchUp))

  const isSending = ref(false)
  /** The message shows once the server has it: it comes back like everybody else's. */
  async function send(message: MessageToSend) {
    isSending.value = true
    try {
      if (remain.newer) await open()
      const { preMessage, receivers, isPrivate, content } = message
      const vars = { preMessage: preMessage && { idCode: preMessage.idCode }, receivers, isPrivate, content }
      const { result } = await uiService.executeBffAction(sendMessage, { object: { idCode: topic.idCode }, vars })
      hear(result, PushType_Message_New)
    } finally {
      isSending.value = false
    }
  }

  return {
    messages,
    isLoading,
    isSending,
    isAway: computed(() => remain.newer && !isLoading.value),
    open,
    openStored,
    load,
    reach,
    send,
  }
}
