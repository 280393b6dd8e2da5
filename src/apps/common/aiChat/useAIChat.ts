import { computed, onBeforeUnmount, onMounted, ref } from 'vue'
import { askIfChanged } from '@/components/mayDiscard'
import { usePage } from '@/kit/pages'
import { modal, toast } from '@/kit/voices'
import type { AIChatMessage, FollowUp } from '@/model/aiChat'
import { getBeingId } from '@/model/objects'
import { $utils } from '@/services'
import { aiRoot } from './botService'
import type { ChatSettings } from './chatSDK'
import { talkWith } from './talks'

const { DC, urlParamToObject } = $utils

/** What the page is opened with. */
interface AIChatParams {
  name?: string
  url: string
  botId: string
  /** the workspace for which the agent answers */
  tenantIdCode: string
  /** what the conversation is about: each object has its own */
  bizObjectId?: string
}

function settingsFor({ name = '', url, botId, tenantIdCode, bizObjectId }: AIChatParams): ChatSettings {
  const ids = [DC.getSubject().idCode, ...(bizObjectId ? [bizObjectId] : [])]
  return { name, url: aiRoot() + url, botId, tenantIdCode, userId: ids.map(getBeingId).join('_'), conversationId: '' }
}

/** Nobody answers a page that was opened without an agent. */
const nobody: ChatSettings = { name: '', url: '', botId: '', tenantIdCode: '', userId: '', conversationId: '' }

export function useAIChat() {
  const page = usePage()
  const params = urlParamToObject<AIChatParams>(page.options)
  const aiName = params?.name || '智能助手'
  const content = ref('')
  askIfChanged(() => content.value.trim(), {
    place: `question ${params?.botId} ${params?.bizObjectId}`,
    words: () => content.value,
    take: left => (content.value = left),
  })()

  const talk = talkWith(params ? settingsFor(params) : nobody)
  const { msgList, follows, isReplying, isWaiting, loading, aiInited, aiIcon, aiPrompt, sdk, connect, send } = talk
  const inputBoxDisabled = computed(() => !aiInited.value || isReplying.value || isWaiting.value)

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
    await talk.clear()
  }

  function clickFollow(follow: FollowUp) {
    if (!follow.content) return
    content.value = follow.content
    follows.value = []
    beforeSend()
  }

  onMounted(() => {
    if (params) page.setTitle(aiName)
    talk.enter()
  })
  onBeforeUnmount(talk.leave)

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
