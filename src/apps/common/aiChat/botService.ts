import { eventStream } from '@/kit/eventStream'
import { request } from '@/kit/http'
import { storage } from '@/kit/storage'
import type { BotChatCall, BotMessagePage, BotRecord } from '@/model/aiChat'
import { persist } from '@/services/attempts'
import { Failure } from '@/services/failure'
import { serverRoot, TOKEN_KEY } from '@/services/gateway'

/** Where the assistants are reached. The page of server addresses may name another place. */
export const aiRoot = () => storage.get<string>('aiRoot') || new URL('/higress/', serverRoot()).href

/** The login is for our own server only. */
const sessionFor = (url: string): Record<string, string> =>
  new URL(url).origin === new URL(serverRoot()).origin ? { 'Sorvik-Token': storage.get<string>(TOKEN_KEY) ?? '' } : {}

interface Reply {
  code?: number
  msg?: string
  data?: unknown
}
const query = (fields: Record<string, string>) => `?${new URLSearchParams(fields)}`

/** One agent of the bot service, at its own address. */
export function botService(root: string) {
  const headers = { ...sessionFor(root), 'Content-Type': 'application/json' }

  async function call(path: string, method = 'POST', body?: object): Promise<Reply> {
    const asked = { url: root + path, method, headers, body: body && JSON.stringify(body) }
    const { data } = await persist(onHeard => request({ ...asked, onHeard }))
    const reply = data as Reply | null
    if (typeof reply !== 'object' || !reply || reply.code) throw new Failure(reply?.msg || '智能助手没有回应')
    return reply
  }

  return {
    bot: async (botId: string) => (await call(`/v1/bots/${encodeURIComponent(botId)}`, 'GET')).data as BotRecord | null,
    chat: (conversation_id: string, body: BotChatCall, signal: AbortSignal) =>
      eventStream({
        url: `${root}/v3/chat${conversation_id && query({ conversation_id })}`,
        method: 'POST',
        headers,
        body: JSON.stringify(body),
        signal,
      }),
    messages: async (conversation_id: string, paging: object) =>
      (await call(`/v1/conversation/message/list${query({ conversation_id })}`, 'POST', paging)) as BotMessagePage,
    deleteMessage: (conversation_id: string, message_id: string) =>
      call(`/v1/conversation/message/delete${query({ conversation_id, message_id })}`),
  }
}
