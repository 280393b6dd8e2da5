import { onBeforeUnmount, type Ref } from 'vue'
import { getPreMessages, type Message, type Topic } from '@/model/messages'
import { $utils } from '@/services'
import { QNMsgService } from '@/services/chat/messageService'
import { sameMessage } from '../room/messageOrder'
import type { Draft } from './outbox'

const { qnLogs, uiService } = $utils

/** The message that is being answered, as it is now: nobody goes on reading what was recalled or blocked. */
export function useQuoted(topic: Topic, draft: Ref<Draft>) {
  function take(message: Message) {
    const { preMessage } = draft.value
    if (preMessage && sameMessage(message)(preMessage)) draft.value.preMessage = message
  }
  /** It may have been recalled while nobody here could hear of it. */
  async function ask() {
    const { preMessage } = draft.value
    if (!preMessage) return
    try {
      const { result } = await uiService.executeBffAction(getPreMessages, { object: preMessage, quiet: true })
      result.forEach(take)
    } catch (error) {
      qnLogs.log('核对引用消息出错', error)
    }
  }
  void ask()
  onBeforeUnmount(QNMsgService.follow(topic, take, ask))
}
