import { computed, onBeforeUnmount, reactive, ref, shallowRef } from 'vue'
import { dispatch } from '@/apps/actions'
import { isAppShown } from '@/kit/lifecycle'
import { currentPage, onShow, usePage } from '@/kit/pages'
import { PushType_Message_ClassCodes, PushType_Message_New } from '@/model/constants'
import { getMessages, type Message, type MessagePage, type Topic } from '@/model/messages'
import { $utils } from '@/services'
import { QNMsgService } from '@/services/chat/messageService'
import { merged, replacedBy, sameMessage } from './messageOrder'
import { isMine } from './messageTexts'

const { uiService, qnLogs } = $utils

/**
 * The messages of one room, oldest first, as one stretch of the whole. It ends at the latest message, unless the user has
 * jumped back to an old one: then newer ones load below it, and what is pushed meanwhile has no place yet.
 */
export function useRoom(topic: Topic) {
  const page = usePage()
  const messages = shallowRef<Message[]>([])
  const remain = reactive({ older: false, newer: false })
  const isLoading = ref(false)
  const isOffline = ref(false)

  async function ask(vars: { before?: number; after?: number; around?: string } = {}) {
    const { result } = await uiService.executeBffAction(getMessages, { object: { idCode: topic.idCode }, vars })
    const attachments = result.messages.flatMap(({ content }) => content.attachments)
    // files that the user saw are offered where he adds some
    if (attachments.length) void dispatch('apps/durationevent/bulkAddRecentAttachment', { owner: topic, attachments })
    return result
  }

  /** What this device keeps reaches to the latest message, and nothing is missing between. */
  const keep = (page: Message[], adjoins: boolean) => QNMsgService.keepMessages(topic, page, adjoins)
  /** Without a network, what is kept serves. */
  async function askKept(before?: number): Promise<MessagePage> {
    const known = await QNMsgService.storedMessages(topic, before).catch(() => [])
    return { messages: known, olderRemain: known.length > 0, newerRemain: false }
  }

  function take(page: MessagePage) {
    messages.value = page.messages
    Object.assign(remain, { older: page.olderRemain, newer: page.newerRemain })
  }

  /** the last one by others that the server knows as read */
  let seen = -1
  let isUnread = false
  /** Messages count as read while the user looks at the room. */
  function see() {
    const last = messages.value.filter(message => !isMine(message)).at(-1)?.idx ?? 0
    isUnread = last > seen && (currentPage()?.id !== page.id || !isAppShown())
    if (isUnread || last <= seen) return
    seen = last
    QNMsgService.readInbox(topic).catch(error => {
      seen = -1
      qnLogs.log('标记已读出错', error)
    })
  }
  onShow(() => isUnread && see())

  /** What this device has seen stands there at once, until the server has answered. */
  async function showStored() {
    const known = await askKept()
    if (isLoading.value && !messages.value.length) messages.value = known.messages
  }
  /** The latest messages. Rejects when the user may not be here, and without a network. */
  async function open() {
    isLoading.value = true
    if (!messages.value.length) void showStored()
    try {
      const page = await ask()
      take(page)
      isOffline.value = false
      keep(page.messages, !page.olderRemain)
      see()
    } finally {
      isLoading.value = false
    }
  }
  async function openStored() {
    take(await askKept())
    isOffline.value = true
  }

  async function load(direction: 'older' | 'newer') {
    const [edge] = direction === 'older' ? messages.value : messages.value.slice(-1)
    if (isLoading.value || !remain[direction] || !edge) return
    isLoading.value = true
    try {
      const isOlder = direction === 'older'
      const isKept = isOffline.value
      const page = await (isKept ? askKept(edge.idx) : ask(isOlder ? { before: edge.idx } : { after: edge.idx }))
      messages.value = merged(messages.value, page.messages)
      remain[direction] = isOlder ? page.olderRemain : page.newerRemain
      if (!isKept && !remain.newer) keep(isOlder ? page.messages : messages.value, isOlder || !remain.older)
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
    if (!page.newerRemain) keep(page.messages, !page.olderRemain)
    return true
  }

  function hear(message: Message, type: string) {
    if (type === PushType_Message_ClassCodes) messages.value = messages.value.map(replacedBy(message))
    if (type !== PushType_Message_New || remain.newer) return
    messages.value = merged(messages.value, [message])
    if (lastSure === undefined) keep([message], true)
    see()
  }
  /** After a failure to catch up: the place behind which some may be missing. */
  let lastSure: number | undefined
  /** While the connection was gone, some may have come and others may have been recalled. */
  async function catchUp() {
    const last = messages.value.at(-1)
    if (isOffline.value || !last) return open().catch(() => undefined)
    if (remain.newer) return
    const sure = (lastSure ??= last.idx)
    try {
      const page = await ask()
      lastSure = undefined
      const [first] = page.messages
      const reaches = !page.olderRemain || !first || first.idx <= sure
      const known = reaches ? messages.value : messages.value.filter(({ idx }) => idx > first.idx)
      take({ ...page, messages: merged(known, page.messages), olderRemain: reaches ? remain.older : page.olderRemain })
      keep(messages.value, !remain.older)
      see()
    } catch (error) {
      qnLogs.log('加载消息出错', error)
    }
  }
  onBeforeUnmount(QNMsgService.follow(topic, hear, catchUp))

  return {
    messages,
    isLoading,
    isOffline,
    isAway: computed(() => remain.newer && !isLoading.value),
    open,
    openStored,
    load,
    reach,
  }
}
export type Room = ReturnType<typeof useRoom>
