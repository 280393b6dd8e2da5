import { computed, ref } from 'vue'
import { AIMessageStatus, type AIChatMessage, type BotMessage, type FollowUp } from '@/model/aiChat'

const { APPENDING, COMPLETEONE, COMPLETEALL, FOLLOWING, REQUEIREACTION, FINISHED, SENDED } = AIMessageStatus

const NOTES = { failed: '回答失败，请重试', broken: '回答中断了', stopped: '已停止回答' }

function isFinish(text: string) {
  try {
    return (JSON.parse(text) as { msg_type?: string }).msg_type === 'generate_answer_finish'
  } catch {
    return false
  }
}

/** An answer to which nothing comes any more. One that was whole already lacks nothing but suggestions. */
const finished = (answer: AIChatMessage, note?: string): AIChatMessage => ({
  ...answer,
  status: FINISHED,
  ...(note && answer.status < COMPLETEALL && { note }),
})

/** The app may have been closed while an answer came in. */
const settled = (message: AIChatMessage) =>
  message.isAi && message.status < FINISHED ? finished(message, NOTES.broken) : message

/**
 * Questions and answers in turn: after an odd number the last question waits for its answer. A reply that fails or is
 * stopped leaves an answer too, which says so, and the user can ask again.
 */
export function useConversation(kept: AIChatMessage[] = []) {
  const msgList = ref<AIChatMessage[]>(kept.map(settled))
  const follows = ref<FollowUp[]>([])
  const isReplying = ref(false)
  const isWaiting = computed(() => msgList.value.length % 2 === 1)
  const last = () => msgList.value.at(-1)
  const answer = () => (last()?.isAi ? last() : undefined)

  function add(message: Partial<AIChatMessage>) {
    msgList.value.push({ isAi: true, content: '', status: FINISHED, create_time: Date.now(), ...message })
  }

  function end(note?: string) {
    if (!isReplying.value) return
    isReplying.value = false
    if (!answer()) return add({ note: note === NOTES.stopped ? note : NOTES.failed })
    Object.assign(answer()!, finished(answer()!, note))
  }

  function appendMessage({ id, conversation_id, chat_id, content }: BotMessage) {
    const current = answer()
    if (!current) return add({ id, conversationId: conversation_id, chatId: chat_id, content, status: APPENDING })
    if (current.status !== COMPLETEONE) return void (current.content += content)
    // one reply may hold several answer messages
    const exContents = [...(current.exContents ?? []), current.content]
    Object.assign(current, { exContents, content, status: APPENDING })
  }

  /** What the bot client reports of a reply. */
  const reply = {
    chatStart: () => void (follows.value = []),
    chatInProgress: () => {},
    appendMessage,
    completeMessage(message: BotMessage) {
      if (!answer()) appendMessage(message)
      Object.assign(answer()!, { content: message.content, status: COMPLETEONE })
    },
    chatVerbose({ content }: BotMessage) {
      if (answer() && isFinish(content)) answer()!.status = COMPLETEALL
    },
    appendFollow({ content }: BotMessage) {
      if (answer()) answer()!.status = FOLLOWING
      follows.value.push({ content })
    },
    chatRequiresAction() {
      if (answer()) Object.assign(answer()!, { requiresAction: true, actionFinish: false, status: REQUEIREACTION })
    },
    chatEnd: () => end(),
    chatFail: () => end(NOTES.broken),
  }

  return {
    msgList,
    follows,
    isReplying,
    isWaiting,
    reply,
    stopped: () => end(NOTES.stopped),
    ask: (content: string) => add({ isAi: false, content, status: SENDED }),
    /** A question with its answer, by either of them. Returns what was the answer. */
    remove(message: AIChatMessage): AIChatMessage | undefined {
      const position = msgList.value.indexOf(message)
      if (position < 0) return undefined
      follows.value = []
      return msgList.value.splice(position - (position % 2), 2)[1]
    },
  }
}
