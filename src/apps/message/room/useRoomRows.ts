import { computed } from 'vue'
import { actionSheet } from '@/kit/voices'
import type { Message, Topic } from '@/model/messages'
import { $utils } from '@/services'
import { outbox, toShown, type Unsent } from '../writing/outbox'
import { copyMessage } from './actions'
import { sameMessage } from './messageOrder'
import type { Room } from './useRoom'

const timeOf = ({ createTime }: Message) => $utils.standShowTime(createTime, true, true)

/** What stands in a room: its messages, and below them the user's own that are still on their way. */
export function useRoomRows(topic: Topic, { messages, isAway }: Room) {
  /** What it answers may have been recalled since it was written. */
  function shown(unsent: Unsent): Message {
    const { preMessage } = unsent
    const quoted = preMessage && messages.value.find(sameMessage(preMessage))
    return { ...toShown(unsent), ...(quoted && { preMessage: quoted }) }
  }
  /** One time stands over all messages of the same minute. */
  const rows = computed(() => {
    const sent = new Set(messages.value.map(({ clientId }) => clientId))
    const waiting = isAway.value ? [] : outbox.of(topic).filter(({ clientId }) => !sent.has(clientId))
    const all = [
      ...messages.value.map(message => ({ message, unsent: undefined })),
      ...waiting.map(unsent => ({ message: shown(unsent), unsent })),
    ]
    return all.map((row, index) => {
      const before = all[index - 1]
      const time = timeOf(row.message)
      return { ...row, time: before && timeOf(before.message) === time ? undefined : time }
    })
  })

  async function handleUnsent(unsent: Unsent) {
    const entries = [
      { name: '重新发送', run: () => outbox.resend(unsent) },
      // the server may never take it, and its writer says it elsewhere
      ...(unsent.content.text ? [{ name: '复制', run: () => copyMessage({ object: toShown(unsent) }) }] : []),
      { name: '删除', run: () => outbox.drop(unsent) },
    ]
    await entries[await actionSheet({ items: entries.map(({ name }) => name) })]?.run()
  }

  return { rows, handleUnsent }
}
