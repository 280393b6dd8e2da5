import { effectScope, ref, watch } from 'vue'
import { storage } from '@/kit/storage'
import type { AIChatMessage } from '@/model/aiChat'
import { clearOnSignOut } from '@/services/signOut'
import { chatSDK, type AIPrompt, type ChatSettings } from './chatSDK'
import { useConversation } from './conversation'

interface History {
  conversationId?: string
  msgList: AIChatMessage[]
}

/** Earlier versions kept the bare list. */
function readHistory(key: string): History {
  const kept = storage.get<History | AIChatMessage[]>(key)
  return Array.isArray(kept) ? { msgList: kept } : (kept ?? { msgList: [] })
}

function beginTalk(key: string, given: ChatSettings, ended: () => void) {
  const { conversationId = '', msgList: kept } = readHistory(key)
  const settings = { ...given, conversationId }
  const conversation = useConversation(kept)
  const { msgList, isReplying, isWaiting } = conversation

  const loading = ref(true)
  const aiInited = ref(false)
  const aiIcon = ref('')
  const aiPrompt = ref<AIPrompt>()
  const sdk = chatSDK({
    ...conversation.reply,
    initBot(bot) {
      loading.value = false
      aiInited.value = !!bot
      aiIcon.value = bot?.icon ?? ''
      aiPrompt.value = bot?.prompt?.msg && bot.prompt
    },
    chatStart(chat) {
      settings.conversationId = chat.conversation_id
      conversation.reply.chatStart()
    },
  })

  function keep() {
    const { value: all } = msgList
    if (!all.length) storage.remove(key)
    else if (settings.conversationId) store(all)
  }
  /** In a full storage a part of the oldest ones makes room, also for whatever else the app has to keep. */
  function store(all: AIChatMessage[]) {
    const from = (first: number) =>
      storage.set(key, { conversationId: settings.conversationId, msgList: all.slice(first) })
    const part = 2 * Math.ceil(all.length / 8)
    const isKept = [0, part, 2 * part, 3 * part].some(first => first < all.length && from(first))
    if (!isKept) from(0)
  }
  let pages = 0
  const scope = effectScope(true)
  scope.run(() => {
    watch(msgList, keep, { deep: true })
    watch(isReplying, () => {
      if (pages || isReplying.value) return
      keep()
      end()
    })
  })
  function end() {
    sdk.stop()
    scope.stop()
    ended()
  }

  /** Again after it has failed. */
  function connect() {
    loading.value = !!settings.url
    void sdk.initClient(settings)
  }
  function send() {
    isReplying.value = true
    void sdk.sendMessage([{ content: msgList.value.at(-1)!.content, role: 'user' }])
  }

  return {
    ...conversation,
    loading,
    aiInited,
    aiIcon,
    aiPrompt,
    sdk,
    connect,
    send,
    end,
    enter() {
      pages++
      if (!aiInited.value) connect()
      // the app was closed before the answer came
      if (isWaiting.value && !isReplying.value) send()
    },
    leave() {
      pages--
      if (!pages && !isReplying.value) end()
    },
    async clear() {
      msgList.value = []
      conversation.follows.value = []
      settings.conversationId = ''
      await sdk.initClient(settings)
    },
  }
}
type Talk = ReturnType<typeof beginTalk>

const talks = new Map<string, Talk>()
clearOnSignOut(() => talks.forEach(talk => talk.end()))

/**
 * A user's talk with one agent. It is kept on the phone, and there again when its page opens the next time. An answer
 * comes in to its end, whether the page still stands or not.
 */
export function talkWith(settings: ChatSettings): Talk {
  const key = `${settings.botId}_${settings.userId}`
  const talk = talks.get(key) ?? beginTalk(key, settings, () => talks.delete(key))
  talks.set(key, talk)
  return talk
}
