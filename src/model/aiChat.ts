import { bff } from './codes'

/** An assistant as a workspace offers it. */
export interface AIAgent {
  name: string
  /** its path below the AI gateway's address */
  url: string
  agentId: string
}
export const getPublicAIAgent = bff<void, AIAgent[]>('kelbo.config.ai.bff.team.getPublicAIAgent')

export const AIMessageStatus = {
  SENDED: 0,
  APPENDING: 1,
  /** an answer message is complete; another may follow in the same reply */
  COMPLETEONE: 2,
  /** all of them are; suggestions may still come */
  COMPLETEALL: 3,
  FOLLOWING: 4,
  REQUEIREACTION: 95,
  FINISHED: 99,
} as const

/** A question of the user, or the answer to it. This is also how the phone keeps it. */
export interface AIChatMessage {
  isAi: boolean
  content: string
  status: number
  create_time: number
  /** the rest is an answer's. Ids of the bot service: */
  id?: string
  conversationId?: string
  chatId?: string
  /** earlier answer messages of the same reply */
  exContents?: string[]
  /** the user has to choose one of the lines */
  requiresAction?: boolean
  actionFinish?: boolean
  /** why there is no more of it */
  note?: string
}

/** A question that the user may ask with one tap. */
export interface FollowUp {
  content: string
}

/** What the bot service sends. */
export interface BotRecord {
  icon_url?: string
  onboarding_info?: { prologue?: string; suggested_questions?: string[] }
}
export interface BotChat {
  id: string
  conversation_id: string
}
export interface BotMessage {
  id: string
  conversation_id: string
  chat_id: string
  type: string
  content: string
}
export interface BotMessagePage {
  data: BotMessage[]
  has_more: boolean
  last_id: string
}
/** `additional_messages` of a chat call. The content is the JSON text of a list of questions. */
export interface BotQuestion {
  role: 'user'
  content: string
  content_type: 'text'
}
export interface BotChatCall {
  bot_id: string
  user_id: string
  auto_save_history: true
  parameters: { tenantIdCode: string }
  additional_messages: BotQuestion[]
  stream: true
}

/** An answer that names projects or templates. */
export interface ObjectAnswer {
  msgType: 'devents' | 'templates'
  content?: string
  /** each named by its being id alone */
  result?: { idCode: string; title: string }[]
}
