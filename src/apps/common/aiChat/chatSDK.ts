import { toast } from '@/kit/voices'
import {
  AIMessageStatus,
  type AIChatMessage,
  type BotChat,
  type BotChatCall,
  type BotMessage,
  type BotQuestion,
  type BotRecord,
  type FollowUp,
} from '@/model/aiChat'
import { $utils } from '@/services'
import { botService } from './botService'

const { log } = $utils.qnLogs

export interface ChatSettings {
  name: string
  /** the address of the agent */
  url: string
  botId: string
  tenantIdCode: string
  userId: string
  /** empty before the first question */
  conversationId: string
}
export interface AIPrompt {
  msg?: AIChatMessage
  follows?: FollowUp[]
}

/** What the page hears, in the order in which it happens. */
interface ChatPage {
  /** nothing when the bot can't be had */
  initBot(bot?: { icon: string; prompt?: AIPrompt }): void
  chatStart(chat: BotChat): void
  chatInProgress(): void
  appendMessage(piece: BotMessage): void
  completeMessage(message: BotMessage): void
  chatVerbose(message: BotMessage): void
  appendFollow(message: BotMessage): void
  chatRequiresAction(): void
  /** may come more than once */
  chatEnd(): void
  chatFail(): void
}

function promptOf({ onboarding_info: info }: BotRecord): AIPrompt | undefined {
  if (!info) return undefined
  const { prologue, suggested_questions: questions } = info
  const { FINISHED } = AIMessageStatus
  return {
    ...(prologue && { msg: { isAi: true, content: prologue, status: FINISHED, create_time: Date.now() } }),
    ...(questions && { follows: questions.map(content => ({ content })) }),
  }
}

/** Speaks with the bot service for a page. One question is under way at a time. */
export function chatSDK(page: ChatPage) {
  let client: ReturnType<typeof botService> | undefined
  let settings: ChatSettings | undefined
  let running: AbortController | undefined

  const completed: Record<string, ((message: BotMessage) => void) | undefined> = {
    answer: page.completeMessage,
    verbose: page.chatVerbose,
    follow_up: page.appendFollow,
  }
  const heard: Record<string, ((data: never) => void) | undefined> = {
    'conversation.chat.created'(chat: BotChat) {
      settings!.conversationId = chat.conversation_id
      page.chatStart(chat)
    },
    'conversation.chat.in_progress': page.chatInProgress,
    'conversation.message.delta': page.appendMessage,
    'conversation.message.completed': (message: BotMessage) => completed[message.type]?.(message),
    'conversation.chat.requires_action': page.chatRequiresAction,
    'conversation.chat.completed': page.chatEnd,
    'conversation.chat.failed': page.chatFail,
    error: page.chatFail,
    done: page.chatEnd,
  }

  async function initBotInfo(asked: ChatSettings) {
    try {
      client = botService(asked.url)
      const bot = await client.bot(asked.botId)
      if (!bot) throw new Error('没有这个助手')
      page.initBot({ icon: bot.icon_url ?? '', prompt: promptOf(bot) })
    } catch (error) {
      log('初始化智能问答出错', error)
      client = undefined
      page.initBot()
      toast(`初始化${asked.name}出错，请检查配置`)
    }
  }

  const remove = ({ conversation_id, id }: Pick<BotMessage, 'conversation_id' | 'id'>) =>
    client!.deleteMessage(conversation_id, id).then(
      () => true,
      error => {
        log('删除失败', error)
        return false
      },
    )

  /** Without its questions nothing of a conversation counts any more. */
  async function clearChat(conversation: string) {
    log('清除会话消息')
    try {
      let after_id: string | null = null
      let more = true
      while (more) {
        const found = await client!.messages(conversation, { after_id, limit: 50 })
        for (const message of [...found.data].reverse()) if (message.type === 'question') await remove(message)
        after_id = found.last_id
        more = found.has_more && !!found.data.length
      }
    } catch (error) {
      log('清除会话消息出错', error)
    }
  }

  /** New settings. Without the conversation that was there before, it is cleared. */
  async function initClient(given: ChatSettings) {
    if (!given.url) return
    log('AI设置更新')
    const before = settings?.conversationId
    settings = { ...given }
    if (client) {
      if (before && !given.conversationId) await clearChat(before)
      return
    }
    await initBotInfo(settings)
  }

  const stop = () => running?.abort()

  async function sendMessage(messages: { content: string; role: 'user' }[]) {
    stop()
    if (!client || !settings) {
      log('聊天客户端未初始化')
      return page.chatFail()
    }
    log('发送消息')
    const { signal } = (running = new AbortController())
    const { botId, userId, tenantIdCode, conversationId } = settings
    const question: BotQuestion = { role: 'user', content: JSON.stringify(messages), content_type: 'text' }
    const call: BotChatCall = {
      bot_id: botId,
      user_id: userId,
      auto_save_history: true,
      parameters: { tenantIdCode },
      additional_messages: [question],
      stream: true,
    }
    try {
      for await (const { event = '', data } of client.chat(conversationId, call, signal)) {
        // what was still on its way belongs to no question any more
        if (signal.aborted) return
        heard[event]?.((event === 'done' ? data : JSON.parse(data)) as never)
      }
    } catch (error) {
      if (!signal.aborted) log('聊天错误:', error)
    }
    // the page has heard the end already, unless the connection broke
    if (!signal.aborted) page.chatFail()
  }

  /** Takes a question out of the conversation by its answer. */
  async function deleteMessage({ id, chatId, conversationId }: AIChatMessage) {
    const conversation = conversationId || settings?.conversationId
    if (!client || !id || !chatId || !conversation) return
    log('删除消息')
    try {
      const paging = { chat_id: chatId, last_id: id, order: 'desc', limit: 10 }
      const { data } = await client.messages(conversation, paging)
      const question = data.find(({ type }) => type === 'question')
      if (question && (await remove(question))) return
      log('找不到问题，删除消息本身')
      await remove({ conversation_id: conversation, id })
    } catch (error) {
      log('查询消息失败', error)
    }
  }

  return { initClient, sendMessage, deleteMessage, stop }
}
