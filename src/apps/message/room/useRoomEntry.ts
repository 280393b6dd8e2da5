import { onMounted, ref, watch } from 'vue'
import { onPublished } from '@/components/onPublished'
import { whenChanged } from '@/components/page/whenChanged'
import { usePage } from '@/kit/pages'
import { toast } from '@/kit/voices'
import { TopicClass, type Topic } from '@/model/messages'
import { isRefusal } from '@/services/failure'
import { QNMsgService } from '@/services/chat/messageService'
import { isMember, leaveWithRoom } from './membership'
import { nameOf, sameTopic } from './messageTexts'
import { outbox } from '../writing/outbox'
import type { Room } from './useRoom'

/** Opens a room for whoever may be there, under its name. `entered` runs once there is something to see. */
export function useRoomEntry(topic: Topic, room: Room, entered: () => unknown) {
  const page = usePage()
  const ownBox = () => QNMsgService.all.value.find(known => sameTopic(known.topic, topic))
  /** whoever has a box of the room talks there, unless the server says otherwise */
  const mayWrite = ref(!!ownBox())

  /** The other one's name stands over a room of two. */
  async function nameRoom() {
    const box = ownBox() ?? (await QNMsgService.getMsgBoxByTopic(topic))
    Object.assign(topic, box?.topic, box?.other && { title: nameOf(box.other) })
    page.setTitle(topic.title ?? '')
  }

  // somebody may give the group, or himself, another name meanwhile
  watch(
    () => {
      const { topic, other } = ownBox() ?? {}
      return other ? nameOf(other) : topic?.title
    },
    name => name && nameRoom(),
  )
  whenChanged(topic.idCode, () => ownBox() || nameRoom().catch(() => undefined))

  async function askMembership() {
    mayWrite.value = await isMember(topic)
  }
  onMounted(async () => {
    outbox.wake()
    void nameRoom().catch(() => undefined)
    try {
      await Promise.all([room.open(), askMembership()])
    } catch (error) {
      if (isRefusal(error)) {
        room.messages.value = []
        mayWrite.value = false
        toast('没有权限')
        setTimeout(() => page.close(), 1000)
        return
      }
      await room.openStored()
      // what is written now waits for the network
      mayWrite.value ||= room.messages.value.length > 0
    }
    entered()
  })
  onPublished(null, TopicClass.Topic, (_topic, changed) => {
    if (sameTopic(changed, topic) && changed.title) topic.title = changed.title
  })
  leaveWithRoom(page, topic)
  watch(room.isOffline, isGone => isGone || askMembership().catch(() => undefined))

  return { mayWrite }
}
