import { computed, onBeforeUnmount, onMounted, ref, watch } from 'vue'
import { usePage } from '@/kit/pages'
import { storage } from '@/kit/storage'
import { modal, toast } from '@/kit/voices'
import type { AIChatMessage, FollowUp } from '@/model/aiChat'
import { getBeingId } from '@/model/objects'
import { $utils } from '@/services'
import { aiRoot } from './botService'
import { chatSDK, type AIPrompt, type ChatSettings } from './chatSDK'
import { useConversation } from './conversation'

const { DC, urlParamToObject } = $utils

/** What the page is opened with. */
export interface AIChatParams {
  name?: string
  url: string
  botId: string
  /** the workspace for which the agent answers */
  tenantIdCode: string
  /** what the conversation is about: each object has its own */
  bizObjectId?: string
}
interface History {
  conversationId?: string
  msgList: AIChatMessage[]
}

function settingsFor({ name = '', url, botId, tenantIdCode, bizObjectId }: AIChatParams): ChatSettings {
  const ids = [DC.getSubject().idCode, ...(bizObjectId ? [bizObjectId] : [])]
  return { name, url: aiRoot() + url, botId, tenantIdCode, userId: ids.map(getBeingId).join('_'), conversationId: '' }
}

/** Earlier versions kept the bare list. */
function readHistory(key: string): History {
  const kept = storage.get<History | AIChatMessage[]>(key)
  return Array.isArray(kept) ? { msgList: kept } : (kept ?? { msgList: [] })
}

/** A user's talk with one agent. It is kept on the phone, and there again when the page opens the next time. */
export function useAIChat() {
  const page = usePage()
  const params = urlParamToObject<AIChatParams>(page.options)
  const chatSettings = params && settingsFor(params)
  const key = chatSettings ? `${chatSettings.botId}_${chatSettings.userId}` : ''
  const history = key ? readHistory(key) : { msgList: [] }

  const loading = ref(!!chatSettings)
  const aiInited = ref(false)
  const aiName = params?.name || '智能助手'
  const aiIcon = ref('')
  const aiPrompt = ref<AIPrompt>()
  const content = ref('')

  const talk = useConversation(history.msgList)
  const { msgList, follows, isReplying, isWaiting } = talk
  const inputBoxDisabled = computed(() => !aiInited.value || isReplying.value || isWaiting.value)

  const sdk = chatSDK({
    ...talk.reply,
    initBot(bot) {
      loading.value = false
      aiInited.value = !!bot
      aiIcon.value = bot?.icon ?? ''
      aiPrompt.value = bot?.prompt?.msg && bot.prompt
    },
    chatStart(chat) {
      chatSettings!.conversationId = chat.conversation_id
      talk.reply.chatStart()
    },
  })

  function send() {
    isReplying.value = true
    void sdk.sendMessage([{ content: msgList.value.at(-1)!.content, role: 'user' }])
  }
  function stop() {
    sdk.stop()
    talk.stopped()
  }

  function beforeSend() {
    if (!aiInited.value) return
    if (inputBoxDisabled.value) return toast('ai正在回复中不能发送')
    if (!content.value.trim()) return toast('内容不能为空')
    talk.ask(content.value)
    content.value = ''
    send()
  }

  /** Asks the last question again. The answer that is there stays while nobody can give another. */
  function changeAnswer() {
    if (!aiInited.value) return
    stop()
    msgList.value.pop()
    follows.value = []
    send()
  }

  async function removeMsg(message: AIChatMessage) {
    const question = { title: '确认要删除此消息？', content: '问题和回答会一起删除' }
    if (!(await modal(question)).confirm) return
    if (message === msgList.value.at(-1)) stop()
    const answer = talk.remove(message)
    if (answer) await sdk.deleteMessage(answer)
  }

  async function clearAllMsg() {
    if (!aiInited.value) return
    if (!(await modal({ title: '确认要清空聊天记录？', content: '本操作不可撤销' })).confirm) return
    stop()
    msgList.value = []
    follows.value = []
    chatSettings!.conversationId = ''
    await sdk.initClient(chatSettings!)
  }

  function clickFollow(follow: FollowUp) {
    if (!follow.content) return
    content.value = follow.content
    follows.value = []
    beforeSend()
  }

  watch(
    msgList,
    list => {
      const { conversationId } = chatSettings!
      if (!list.length) storage.remove(key)
      else if (conversationId) storage.set(key, { conversationId, msgList: list })
    },
    { deep: true },
  )

  /** Again after it has failed. */
  function connect() {
    if (!chatSettings) return
    loading.value = true
    void sdk.initClient(chatSettings)
  }

  onMounted(() => {
    if (!chatSettings) return
    page.setTitle(aiName)
    chatSettings.conversationId = history.conversationId ?? ''
    connect()
    // the app was closed before the answer came
    if (isWaiting.value) send()
  })
  onBeforeUnmount(sdk.stop)

  return {
    loading,
    aiInited,
    aiName,
    aiIcon,
    aiPrompt,
    content,
    msgList,
    follows,
    isReplying,
    inputBoxDisabled,
    connect,
    stop,
    beforeSend,
    changeAnswer,
    removeMsg,
    clearAllMsg,
    clickFollow,
  }
}
