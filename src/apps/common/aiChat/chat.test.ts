// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from 'vitest'
import { nextTick } from 'vue'
import { network } from '@/kit/http'
import { storage } from '@/kit/storage'
import { answerRequests, fakeDevice, hearVoices } from '@/kit/testing'
import { AIMessageStatus, type BotMessage } from '@/model/aiChat'
import { getBeingId } from '@/model/objects'
import { TOKEN_KEY } from '@/services/gateway'
import { clearEverythingOfTheUser } from '@/services/signOut'
import { personId } from '../../../../server/demo/people'
import { BOT_PATH, BotId, botLine } from '../../../../server/features/ai/bot'
import { startTeam, type Name } from '../../../../server/testTeam'
import { readChoices, readObjects, readSoFar, wordsOf } from './answers'
import { aiRoot, botService } from './botService'
import { chatSDK, type ChatSettings } from './chatSDK'
import { useConversation } from './conversation'
import { talkWith } from './talks'

const team = startTeam()
botLine.pace = 1

/** A talk as its page has it, with the real bot stand-in behind it. */
async function talkAs(name: Name, more: Partial<ChatSettings> = {}) {
  storage.set(TOKEN_KEY, team.tokenOf(name))
  answerRequests((url, call) => fetch(new URL(url.slice(new URL(url).origin.length), team.url), call))
  const settings = {
    name: '助手',
    url: aiRoot() + BOT_PATH,
    botId: BotId.guide,
    tenantIdCode: '',
    userId: getBeingId(personId(name)),
    conversationId: '',
    ...more,
  }
  const talk = useConversation()
  const initBot = vi.fn()
  const sdk = chatSDK({
    ...talk.reply,
    initBot,
    chatStart(chat) {
      settings.conversationId = chat.conversation_id
      talk.reply.chatStart()
    },
  })
  onTestFinished(sdk.stop)
  await sdk.initClient(settings)
  const ask = (content: string) => {
    talk.ask(content)
    talk.isReplying.value = true
    return sdk.sendMessage([{ content, role: 'user' }])
  }
  return { ...talk, sdk, settings, ask, initBot }
}
const kept = (conversation: string) =>
  team.server.db
    .all<{ type: string }>('SELECT type FROM botMessages WHERE conversation = ?', conversation)
    .filter(({ type }) => type === 'question').length

test('questions are answered in one conversation, and taken back out of it', async () => {
  const { ask, msgList, follows, settings, sdk, remove } = await talkAs('周敏')
  await ask('怎样把任务交给人？')
  const { conversationId } = settings
  expect(msgList.value[1]).toMatchObject({ status: AIMessageStatus.FINISHED, conversationId })
  expect(msgList.value[1]!.content).toContain('他名字旁的“待办”开关')
  expect(follows.value.length).toBeGreaterThan(0)
  await ask('模版')
  await ask('从哪里开始一个项目')
  expect([settings.conversationId, kept(conversationId)]).toEqual([conversationId, 3])

  await sdk.deleteMessage(remove(msgList.value[1]!)!)
  expect([msgList.value.length, kept(conversationId)]).toEqual([4, 2])
  await sdk.initClient({ ...settings, conversationId: '' })
  expect(kept(conversationId)).toBe(0)
})

test('an assistant is still found when the first call for it is lost', async () => {
  const { settings } = await talkAs('周敏')
  const answer = network.fetch
  const fetch = vi.fn(answer).mockRejectedValueOnce(new TypeError('lost'))
  fakeDevice(network, { fetch, pauses: [1] })
  expect(await botService(settings.url).bot(BotId.guide)).toHaveProperty('onboarding_info')
})

test.each(['failed', 'broken'] as const)('a reply that %s says so, and the user can ask again', async trouble => {
  const { ask, msgList, isReplying, isWaiting } = await talkAs('李晓明')
  botLine.trouble = trouble
  await ask('怎样把任务交给人？')
  expect(msgList.value[1]).toMatchObject({ isAi: true, status: AIMessageStatus.FINISHED, note: '回答中断了' })
  answerRequests(() => Promise.reject(new TypeError('offline')))
  await ask('还在吗')
  expect(msgList.value[3]).toMatchObject({ content: '', note: '回答失败，请重试' })
  expect([isReplying.value, isWaiting.value]).toEqual([false, false])
})

test('what arrives after a stop belongs to no question', async () => {
  const { ask, msgList, sdk, stopped } = await talkAs('陈思远')
  botLine.pace = 20
  const asked = ask('怎样把任务交给人？')
  await vi.waitFor(() => expect(msgList.value[1]?.content).toBeTruthy(), { interval: 5, timeout: 15_000 })
  sdk.stop()
  stopped()
  const { content } = msgList.value[1]!
  await asked
  await new Promise(later => setTimeout(later, 50))
  expect(msgList.value).toHaveLength(2)
  expect(msgList.value[1]).toMatchObject({ content, note: '已停止回答' })
})

test('nobody speaks in the name of another, or reads his conversation', async () => {
  const mine = await talkAs('周敏')
  await mine.ask('模版')
  const heard = hearVoices()
  for (const more of [
    mine.settings,
    { userId: mine.settings.userId },
    { conversationId: mine.settings.conversationId },
  ]) {
    const other = await talkAs('王雨桐', more)
    await other.ask('你好')
    expect(other.msgList.value[1]!.note).toBe('回答失败，请重试')
  }
  expect(kept(mine.settings.conversationId)).toBe(1)
  const unknown = await talkAs('王雨桐', { botId: 'other' })
  expect(unknown.initBot).toHaveBeenCalledWith()
  expect(heard.toasts).toEqual(['初始化助手出错，请检查配置'])
})

test('one reply may hold several messages; an app that was closed meanwhile leaves its beginning', () => {
  const { ask, isReplying, reply, msgList } = useConversation()
  const piece = { id: '1', conversation_id: 'c', chat_id: 'd', type: 'answer' }
  ask('问')
  isReplying.value = true
  reply.appendMessage({ ...piece, content: '一' })
  reply.completeMessage({ ...piece, content: '一。' })
  reply.appendMessage({ ...piece, content: '二' })
  expect(msgList.value[1]).toMatchObject({ exContents: ['一。'], content: '二' })
  const later = () => useConversation(msgList.value).msgList.value[1]!
  expect(later()).toMatchObject({ status: AIMessageStatus.FINISHED, note: '回答中断了' })
  // only suggestions were still to come
  reply.chatVerbose({ ...piece, content: '{"msg_type":"generate_answer_finish"}' })
  expect([later().status, later().note]).toEqual([AIMessageStatus.FINISHED, undefined])
  reply.chatFail()
  expect(msgList.value[1]!.note).toBeUndefined()
})

test.each([
  ['{"msgType":"devents","result":[{"idCode":"1_2","title":"甲"}]}', 'morvane.platform.event.DurationEvent@1_2'],
  ['{"msgType":"templates","result":[{"idCode":"1_2"}]}', 'morvane.platform.event.template.TemplateInfo@1_2'],
  ['{"msgType":"constructor","result":[{"idCode":"1_2"}]}', undefined],
  ['{这不是数据}', undefined],
])('%s names objects only in the agreed form', (text, idCode) => {
  expect(readObjects(text)?.result[0]?.idCode).toBe(idCode)
})

test('of objects that are still coming in only the words are shown', () => {
  const text = '{"msgType":"templates","content":"可以直接使用：","result":[{"i'
  expect([10, 36, 99, 0].map(length => readSoFar(text.slice(0, length), true))).toEqual([
    '',
    '可以',
    '可以直接使用：',
    '',
  ])
  expect(readSoFar(text.slice(0, 36))).toBe('可以')
  expect(readSoFar('{甲} 与乙')).toBe('{甲} 与乙')
})

test.each([
  ['说到 **重', '说到 **重**'],
  ['**甲** 和 **乙 ', '**甲** 和 **乙**'],
  ['说到 **', '说到 '],
  ['**甲**\n乙', '**甲**\n乙'],
])('of %j no mark is read that hasn’t come yet', (text, shown) => {
  expect(readSoFar(text, true)).toBe(shown)
})

test('an answer is copied as it is read', () => {
  const objects = '{"msgType":"devents","content":"还有 1 项：","result":[{"idCode":"1_2","title":"*甲*"}]}'
  const content = `- \\*甲\\* C:\\\\\n\`\`\`csv\n\\*乙\n\`\`\``
  const msg = { isAi: true, status: AIMessageStatus.FINISHED, create_time: 0 }
  expect(wordsOf({ ...msg, exContents: [objects], content })).toBe(
    '还有 1 项：\n*甲*\n\n- *甲* C:\\\n```csv\n\\*乙\n```',
  )
})

test('a question back lists its choices line by line', () => {
  expect(readChoices('选哪个？\n- 甲\n\n- 乙')).toEqual({ question: '选哪个？', choices: ['甲', '乙'] })
})

test('a talk that is cleared takes along what was asked in another tab', async () => {
  const { settings } = await talkAs('赵一帆')
  const talk = talkWith({ ...settings, conversationId: '' })
  const key = `${settings.botId}_${settings.userId}`
  const theirs = [false, true].map(isAi => ({
    isAi,
    content: '别的',
    status: AIMessageStatus.FINISHED,
    create_time: 1,
  }))
  storage.set(key, { conversationId: 'x', msgList: theirs })
  await talk.clear()
  expect(storage.get(key)).toBeFalsy()
  talk.end()
})

test('what was asked last is kept in a full storage too, in the place of the oldest', async () => {
  const key = 'bot_long'
  const exchange = (create_time: number) =>
    [false, true].map(isAi => ({ isAi, content: '长'.repeat(100), status: AIMessageStatus.FINISHED, create_time }))
  storage.set(key, { conversationId: 'x', msgList: Array.from({ length: 40 }, (_, n) => exchange(n)).flat() })
  const room = localStorage.getItem(key)!.length
  const { setItem } = Storage.prototype
  const full = vi.spyOn(Storage.prototype, 'setItem').mockImplementation(function (this: Storage, name, text) {
    if (text.length > room) throw new DOMException('full', 'QuotaExceededError')
    setItem.call(this, name, text)
  })
  onTestFinished(() => full.mockRestore())

  const talk = talkWith({ name: '', url: '', botId: 'bot', tenantIdCode: '', userId: 'long', conversationId: '' })
  const kept = () => JSON.parse(localStorage.getItem(key)!).msgList.length as number
  talk.ask('第一问')
  await nextTick()
  expect([kept(), localStorage.getItem(key)]).toEqual([59, expect.stringContaining('第一问')])
  talk.reply.appendMessage({ id: '', conversation_id: 'x', chat_id: '', content: '答' } as BotMessage)
  await nextTick()
  expect(kept()).toBe(60)
  talk.end()
})

test('an answer comes in to its end when its page is left, unless the user signs out', async () => {
  const { settings } = await talkAs('赵一帆')
  const given = { ...settings, conversationId: '' }
  const ask = (talk: ReturnType<typeof talkWith>) => {
    talk.enter()
    talk.ask('怎样把任务交给人？')
    talk.send()
  }
  const left = talkWith(given)
  ask(left)
  left.leave()
  expect(talkWith(given)).toBe(left)
  await vi.waitFor(() => expect(talkWith(given)).not.toBe(left), { timeout: 5000 })
  const found = talkWith(given)
  expect(found.msgList.value[1]).toMatchObject({ status: AIMessageStatus.FINISHED })
  expect(found.msgList.value[1]!.note).toBeUndefined()

  botLine.pace = 20
  ask(found)
  await vi.waitFor(() => expect(found.msgList.value[3]?.content).toBeTruthy(), { interval: 5 })
  clearEverythingOfTheUser()
  const { content } = found.msgList.value[3]!
  await new Promise(later => setTimeout(later, 100))
  expect(found.msgList.value[3]!.content).toBe(content)
})
