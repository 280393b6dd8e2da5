import type { PageHandle } from '@/kit/pages'
import type { Message } from '@/model/messages'
import { $utils } from '@/services'
import { roomOf } from '../room/openRoom'

interface AnswerParams {
  /** the page of the room */
  sender?: PageHandle | null
  object: Message
  /** `needLocate`: the message has to be found in its room first */
  vars?: { needLocate?: boolean }
}

export async function replyToMessage({ sender, object }: AnswerParams): Promise<void> {
  roomOf(sender)?.quote(object)
}

/** What is written next is handed in for the task that the message is. */
export async function submitToMessage({ sender, object, vars }: AnswerParams): Promise<void> {
  const room = roomOf(sender)
  const task = vars?.needLocate ? await room?.locate(object) : object
  if (task) room?.quote(task, $utils.DC.MessageType_Feedback)
}
