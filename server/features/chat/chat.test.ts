import { expect, test, vi } from 'vitest'
import { EventClass } from '@/model/eventClasses'
import { getEventContentLinks } from '@/model/eventCodes'
import { beginUpload, downloadFile, endUpload } from '@/model/files'
import { acceptEventInvitation, addEventMembers, removeEventMembers } from '@/model/members'
import { MessageTag, queryOperations, queryOptions, setOperationDone } from '@/model/messageCards'
import * as codes from '@/model/messages'
import { MessageType_Feedback } from '@/model/constants'
import { messageToSubEvent, queryThing, ThingClass } from '@/model/things'
import { removeOption, type castVote } from '@/model/votes'
import { demoId } from '../../demo/ids'
import { personId } from '../../demo/people'
import { startTeam, type Name } from '../../testTeam'

const team = startTeam()
const { call } = team
const group = { idCode: demoId(codes.TopicClass.Topic, '采购与供应') }
const said = (text: string): codes.NoticeContent => ({ text, links: [], attachments: [], relatedTos: [] })
const say = (who: Name, text: string, more: Partial<codes.MessageToSend> = {}, object = group) =>
  call(who, codes.sendMessage, { object, vars: { receivers: [], isPrivate: false, content: said(text), ...more } })
const texts = async (who: Name, vars = {}) =>
  (await call(who, codes.getMessages, { object: group, vars })).messages.map(({ content }) => content.text)
const boxes = async (who: Name) => {
  const { boxes, topped, newCount } = await call(who, codes.getInboxes, { vars: { size: 20 } })
  return { newCount, all: [...topped, ...boxes] }
}
const boxOf = async (who: Name) => (await boxes(who)).all.find(({ topic }) => topic.idCode === group.idCode)

test('who talks in a room reads it, others are refused, and a private message reaches whom it names', async () => {
  await expect(say('何佳怡', '在吗')).rejects.toThrow('没有权限')
  await expect(call('何佳怡', codes.getMessages, { object: group, vars: {} })).rejects.toThrow('没有权限')
  await expect(say('赵一帆', ' ')).rejects.toThrow('消息内容不能为空')
  await expect(say('赵一帆', '长'.repeat(2001))).rejects.toThrow('不能超过2000字')
  const gone = { isPrivate: true, receivers: [{ idCode: personId('何佳怡') }] }
  await expect(say('赵一帆', '只给她', gone)).rejects.toThrow('接收人已不在群里')

  const again = { clientId: 'sent twice' }
  expect((await say('赵一帆', '稍等', again)).idCode).toBe((await say('赵一帆', '稍等', again)).idCode)

  const secret = await say('赵一帆', '报价先别发群里', {
    isPrivate: true,
    receivers: [{ idCode: personId('周敏') }, { idCode: personId('何佳怡') }],
  })
  expect(secret.sendTos.map(({ name }) => name)).toEqual(['周敏'])
  expect((await texts('周敏')).at(-1)).toBe('报价先别发群里')
  expect(await texts('孙浩然')).not.toContain('报价先别发群里')
  const answer = await say('周敏', '好', { preMessage: secret })
  expect(answer.preMessage?.content.text).toBe('报价先别发群里')
  const seen = (await call('孙浩然', codes.getMessages, { object: group, vars: {} })).messages.at(-1)!
  expect(seen.preMessage).toBeUndefined()
  const chain = await call('周敏', codes.getPreMessages, { object: answer })
  expect(chain.map(({ content }) => content.text)).toEqual(['报价先别发群里', '好'])
})

test('a link that nobody can read closes no room, also one that is stored already', async () => {
  const good = { idCode: 'link', title: '报价', src: 'https://a.example' }
  const sent = await say('赵一帆', '看一下', {
    content: { ...said('看一下'), links: [null, good, { src: 5 }] as never },
  })
  expect(sent.content.links).toEqual([good])
  const { db } = team.server
  db.run(
    "UPDATE noticeContents SET data = json_set(data, '$.links', NULL, '$.text', '') WHERE idCode = ?",
    sent.content.idCode!,
  )
  expect((await call('周敏', codes.getMessages, { object: group, vars: {} })).messages.at(-1)!.content.links).toEqual(
    [],
  )
  expect(await boxOf('周敏')).toBeTruthy()
})

test('boxes count what is unread, come back after being hidden, and stand on top when the user wants', async () => {
  await call('孙浩然', codes.readInbox, { object: group })
  expect((await boxOf('孙浩然'))!.newCount).toBe(0)
  await say('陈思远', '周五盘点')
  await say('陈思远', '记得带工牌')
  expect(await boxOf('孙浩然')).toMatchObject({ newCount: 2, content: '陈思远：记得带工牌' })
  // whoever writes or forwards hasn't read what the others said before
  expect((await boxOf('陈思远'))!.newCount).toBe(1)

  const { last } = (await boxOf('孙浩然'))!
  const upTo = { object: group, vars: { upTo: last } }
  await say('陈思远', '改到周六')
  // what he hasn't seen yet is neither read nor hidden, and an old call that comes late brings nothing back
  for (const code of [codes.readInbox, codes.hideInbox]) {
    await call('孙浩然', code, upTo)
    expect(await boxOf('孙浩然')).toMatchObject({ newCount: 1, content: '陈思远：改到周六' })
  }
  await call('孙浩然', codes.hideInbox, { object: group })
  await call('孙浩然', codes.hideInbox, upTo)
  expect(await boxOf('孙浩然')).toBeUndefined()
  await call('孙浩然', codes.topInbox, { object: group })
  expect(await boxOf('孙浩然')).toMatchObject({ topped: true })
  await call('孙浩然', codes.hideInbox, { object: group })
  await say('陈思远', '还是周五')
  await call('孙浩然', codes.topInbox, { object: group })
  expect((await boxes('孙浩然')).all[0]).toMatchObject({ topped: true, newCount: 1, topic: group })
})

test('a room says who has joined it, which is nothing to answer for', async () => {
  await call('赵一帆', codes.readInbox, { object: group })
  const members = [{ idCode: personId('林可欣') }, { idCode: personId('周敏') }]
  const takeIn = () => call('陈思远', codes.addTopicMembers, { object: group, vars: { members } })
  await takeIn()
  expect(await boxOf('赵一帆')).toMatchObject({ newCount: 0, content: '林可欣 加入了群聊' })
  expect((await texts('林可欣')).at(-1)).toBe('林可欣 加入了群聊')
  expect((await boxOf('林可欣'))!.newCount).toBe(0)

  await call('陈思远', codes.muteMember, { vars: { object: group, user: members[0] } })
  await call('陈思远', codes.removeTopicMembers, { object: group, vars: { members: [members[0]!] } })
  await say('陈思远', '说给留下的人听')
  await takeIn()
  expect((await boxOf('林可欣'))!.newCount).toBe(0)
  await say('林可欣', '我又来了')

  await call('陈思远', codes.addTopic, { vars: { title: '周末值班', members: [members[1]!] } })
  expect((await boxes('周敏')).all.find(({ topic }) => topic.title === '周末值班')!.content).toBe('周敏 加入了群聊')
})

test('who is taken into an event finds nothing unread in its room, and gets back the voice that he had lost there', async () => {
  const object = { idCode: demoId(EventClass.Event, '客户服务手册 2.0') }
  const [person, room] = [{ user: { idCode: personId('林可欣') } }, (await call('周敏', codes.pullTopic, { object }))!]
  const takeIn = () => call('周敏', addEventMembers, { object, vars: { members: [person] } })
  const muting = { vars: { object: room, user: person.user } }
  await takeIn()
  expect((await call('林可欣', codes.getInbox, { object: room }))!.newCount).toBe(0)
  await call('周敏', codes.muteMember, muting)
  await call('林可欣', removeEventMembers, { object, vars: { members: [person] } })
  await takeIn()
  await expect(say('林可欣', '自己出去又进来', {}, room)).rejects.toThrow('您已被禁言')
  await call('周敏', removeEventMembers, { object, vars: { members: [person] } })
  await takeIn()
  await say('林可欣', '在吗', {}, room)
})

test('nobody administers a room of two', async () => {
  const pair = await call('周敏', codes.getPrivateTopic, { object: { idCode: personId('何佳怡') } })
  const theirs = await say('何佳怡', '我不同意', {}, pair)
  const muting = { vars: { object: pair, user: { idCode: personId('何佳怡') } } }
  await expect(call('周敏', codes.muteMember, muting)).rejects.toThrow('只有管理员')
  await expect(call('周敏', codes.muteTopic, { object: pair })).rejects.toThrow('只有管理员')
  await expect(call('周敏', codes.blockMessages, { vars: { messageList: [theirs] } })).rejects.toThrow('只有管理员')

  // as an older folder has it
  const { db } = team.server
  db.run('UPDATE topicMembers SET role = 2 WHERE topic = ? AND user = ?', pair.idCode, personId('周敏'))
  await call('周敏', codes.muteMember, muting)
  await call('周敏', codes.muteTopic, { object: pair })
  await call('周敏', codes.blockMessages, { vars: { messageList: [theirs] } })
  db.run("DELETE FROM upgrades WHERE name LIKE 'rooms of two%'")
  await team.restart()
  await say('何佳怡', '还在吗', {}, pair)
  const { messages } = await call('周敏', codes.getMessages, { object: pair, vars: {} })
  expect(messages.map(({ content }) => content.text)).toEqual(['我不同意', '还在吗'])
  await expect(call('周敏', codes.muteTopic, { object: pair })).rejects.toThrow('只有管理员')
})

test('nobody is told a secret who has closed his account', async () => {
  team.server.db.run('UPDATE users SET registered = 0 WHERE idCode = ?', personId('赵一帆'))
  const secret = { isPrivate: true, receivers: [{ idCode: personId('赵一帆') }] }
  await expect(say('陈思远', '别告诉别人', secret)).rejects.toThrow('接收人已不在群里')
  const [{ members } = {}] = await call('陈思远', codes.queryTopic, { vars: group })
  expect(members!.map(({ user }) => user.name)).not.toContain('赵一帆')
})

test('a message is recalled by its writer within two minutes and blocked by an administrator', async () => {
  const theirs = await say('周敏', '收到')
  const mine = await say('赵一帆', '写错了')
  const cancel = (who: Name) => call(who, codes.cancelMessages, { vars: { messageList: [mine] } })
  await expect(cancel('周敏')).rejects.toThrow('只能撤回自己的消息')
  vi.setSystemTime(Date.now() + 121_000)
  await expect(cancel('赵一帆')).rejects.toThrow('已超过两分钟')
  vi.useRealTimers()
  // all or none
  const messageList = [mine, theirs]
  await expect(call('赵一帆', codes.cancelMessages, { vars: { messageList } })).rejects.toThrow('只能撤回自己的消息')
  expect(await texts('周敏')).toContain('写错了')
  await cancel('赵一帆')
  expect(await texts('周敏')).not.toContain('写错了')
  expect((await boxOf('周敏'))!.content).toBe('“赵一帆”撤回了一条消息')

  const rude = await say('赵一帆', '广告')
  const block = (who: Name) => call(who, codes.blockMessages, { vars: { messageList: [rude] } })
  await expect(block('周敏')).rejects.toThrow('只有管理员')
  await block('陈思远')
  expect((await boxOf('周敏'))!.content).toBe('该消息已被屏蔽')
})

test('a long room is read page by page, and round a message far above', async () => {
  for (let n = 1; n <= 45; n++) await say('周敏', `第${n}条`)
  const { messages, olderRemain, newerRemain } = await call('赵一帆', codes.getMessages, { object: group, vars: {} })
  expect([messages.length, messages[0]!.content.text, olderRemain, newerRemain]).toEqual([20, '第26条', true, false])
  expect((await texts('赵一帆', { before: messages[0]!.idx }))[0]).toBe('第6条')
  const old = await call('赵一帆', codes.getMessages, { object: group, vars: { before: messages[0]!.idx } })
  const around = await call('赵一帆', codes.getMessages, {
    object: group,
    vars: { around: old.messages[4]!.idCode },
  })
  expect(around.messages.map(({ content }) => content.text)).toContain('第30条')
  expect(around.newerRemain).toBe(true)
})

test('muted people only read, and files belong to those who read the message', async () => {
  const clientId = 'before the silence'
  const sent = await say('周敏', '先发的', { clientId })
  await call('陈思远', codes.muteMember, { vars: { object: group, user: { idCode: personId('赵一帆') } } })
  await expect(say('赵一帆', '喂')).rejects.toThrow('您已被禁言')
  await call('陈思远', codes.muteTopic, { object: group })
  await expect(say('周敏', '喂')).rejects.toThrow('仅管理员可发言')
  // its answer was lost before
  expect((await say('周敏', '先发的', { clientId })).idCode).toBe(sent.idCode)
  await expect(call('周敏', codes.unmuteTopic, { object: group })).rejects.toThrow('只有管理员')
  await call('陈思远', codes.unmuteTopic, { object: group })

  const content = await call('周敏', codes.addNoticeContent)
  const { idCode, url } = await call('周敏', beginUpload, {
    vars: { object: { filename: '报价.pdf', size: 3, content } },
  })
  await fetch(new URL(url, team.url), { method: 'PUT', headers: { 'Sorvik-Token': team.tokenOf('周敏') }, body: 'pdf' })
  const file = await call('周敏', endUpload, { vars: { object: { idCode } } })
  const read = (who: Name) => call(who, downloadFile, { vars: { object: file } })
  await expect(read('赵一帆')).rejects.toThrow('消息内容不存在')
  await say('周敏', '', { content: { ...said(''), ...content, attachments: [file] } })
  expect((await read('赵一帆')).filename).toBe('报价.pdf')
  await expect(read('何佳怡')).rejects.toThrow('没有权限')
})

test('nor do muted people bring contents where the others talk', async () => {
  const object = { idCode: demoId(EventClass.Event, '城南门店翻新') }
  const room = await call('李晓明', codes.pullTopic, { object })
  const [content] = (await call('赵一帆', getEventContentLinks, { object })).contentLinks
  const bring = () => call('赵一帆', codes.sendLinkToTopic, { object: content })
  await bring()
  await call('李晓明', codes.muteTopic, { object: room })
  await expect(bring()).rejects.toThrow('仅管理员可发言')
})

test('whoever sends an event knows who can’t open it', async () => {
  const events = [demoId(EventClass.Event, '2027 年度预算')]
  const users = (['孙浩然', '陈思远'] as const).map(personId)
  const shutOut = async (vars: object) =>
    (await call('周敏', codes.queryShutOut, { vars: { events, ...vars } })).map(({ name }) => name)
  expect(await shutOut({ users })).toEqual(['孙浩然'])
  expect((await shutOut({ topic: group.idCode })).sort()).toEqual(['孙浩然', '赵一帆'])
  expect(await call('孙浩然', codes.queryShutOut, { vars: { events, users } })).toEqual([])
})

test('an event has one room for its members, and two people have one', async () => {
  const object = { idCode: demoId(EventClass.Event, '2027 年度预算') }
  const [one, other] = [
    await call('周敏', codes.pullTopic, { object }),
    await call('陈思远', codes.pullTopic, { object }),
  ]
  expect(one).toMatchObject({ idCode: other!.idCode, title: '2027 年度预算' })
  await expect(call('孙浩然', codes.pullTopic, { object })).rejects.toThrow('没有权限')
  await expect(call('周敏', codes.setTopic, { object: one!, vars: { title: '别名' } })).rejects.toThrow('由事项管理')

  const pair = await call('何佳怡', codes.getPrivateTopic, { object: { idCode: personId('孙浩然') } })
  expect((await call('孙浩然', codes.getPrivateTopic, { object: { idCode: personId('何佳怡') } })).idCode).toBe(
    pair.idCode,
  )
})

test('a member of an event asks its assistant in a room of his own', async () => {
  const object = { idCode: demoId(EventClass.Event, '城南门店翻新') }
  const enter = (who: Name) => call(who, codes.pullSystemTopic, { vars: { object, userId: personId(who) } })
  await expect(enter('林可欣')).rejects.toThrow('没有权限')
  const room = await enter('周敏')
  expect(await enter('周敏')).toEqual(room)
  const theirs = await enter('李晓明')
  expect(theirs.idCode).not.toBe(room.idCode)
  await expect(call('李晓明', codes.getMessages, { object: room, vars: {} })).rejects.toThrow('没有权限')

  await say('周敏', '还有哪些任务没完成？', {}, room)
  const { messages } = await call('周敏', codes.getMessages, { object: room, vars: {} })
  expect(messages.map(({ creator }) => creator!.name)).toEqual(['智能助手', '周敏', '智能助手'])
  expect(messages[2]!.content.text).toMatch(/^还有 \d+ 项没有完成/)
  team.server.db.run("UPDATE events SET title = '__init__' WHERE parent = ? AND finished = 0", object.idCode)
  await say('周敏', '先做哪一项？', {}, room)
  const choices = (await call('周敏', codes.getMessages, { object: room, vars: {} })).messages.at(-1)!
  expect(choices.content.text).toContain('- \\_\\_init\\_\\_')

  const left = [object.idCode, personId('李晓明')]
  team.server.db.run('DELETE FROM eventMembers WHERE event = ? AND user = ?', ...left)
  await expect(call('李晓明', codes.getMessages, { object: theirs, vars: {} })).rejects.toThrow('没有权限')
})

test('what people say about an event becomes a task, for which they hand something in', async () => {
  const object = { idCode: demoId(EventClass.Event, '客户服务手册 2.0') }
  const room = (await call('周敏', codes.pullTopic, { object }))!
  const asked = await say('何佳怡', '补一张\n流程图', {}, room)
  await call('周敏', messageToSubEvent, { object: asked })
  const task = (await call('何佳怡', codes.getMessages, { object: room, vars: {} })).messages.at(-1)!
  expect(task.classCodes).toContain(ThingClass.Task)
  const [shown] = await call('何佳怡', queryThing, { vars: task })
  expect(shown).toMatchObject({ title: '补一张 流程图', creator: { name: '周敏' } })
  await expect(call('周敏', messageToSubEvent, { object: task })).rejects.toThrow('不能转为任务')
  await expect(call('周敏', messageToSubEvent, { object: await say('陈思远', '在吗') })).rejects.toThrow('不能转为任务')
})

test('a message carries what its reader can answer, once and for himself', async () => {
  const event = { idCode: demoId(EventClass.Event, '城南门店翻新') }
  const topic = (await call('周敏', codes.pullTopic, { object: event }))!
  const { messages } = await call('周敏', codes.getMessages, { object: topic, vars: {} })
  const { tag, data } = messages.find(({ content }) => content.text === '吧台台面选哪种？')!.content
  expect(tag).toBe(MessageTag.options)
  const vars = { idCode: data!.idCode! }
  const card = async (who: Name) => (await call(who, queryOptions, { vars }))[0]!
  await expect(card('何佳怡')).rejects.toThrow('没有权限')

  const { operations, optionList, paramCode, disabled } = await card('周敏')
  const [{ functionCode, objectExpression } = {}] = operations!.operationList!
  expect(disabled).toBe(false)
  const chosen = optionList![1]!
  await call('周敏', functionCode as typeof castVote, {
    object: objectExpression as object,
    vars: { [paramCode!]: [chosen.selectedResult] },
  })
  const done = await card('周敏')
  expect([done.disabled, done.optionList!.find(({ selected }) => selected)?.name]).toEqual([true, '水磨石'])
  await call('周敏', setOperationDone, { vars: { object: { ...vars, selectedFunction: functionCode } } })
  expect((await card('周敏')).disabled).toBe(true)
  await call('李晓明', removeOption, { vars: { object: chosen } })
  expect((await card('周敏')).disabled).toBe(false)

  const notices = await call('周敏', codes.queryNotices, { vars: { from: 0, size: 10 } })
  const invitation = notices.find(({ message }) => message.content.tag === MessageTag.buttonsWithLinks)!
  const asked = { vars: { idCode: invitation.message.content.data!.idCode! } }
  const [offer] = await call('周敏', queryOperations, asked)
  expect(offer!.operationList!.map(({ name }) => name)).toEqual(['同意', '拒绝'])
  expect((await call('李晓明', queryOperations, asked))[0]!.operationList).toBeUndefined()
  await call('周敏', acceptEventInvitation, { object: offer!.operationList![0]!.objectExpression as object })
  expect((await call('周敏', queryOperations, asked))[0]).toMatchObject({ disabled: true, disabledLabel: '已同意' })
  await call('周敏', setOperationDone, {
    vars: { object: { idCode: asked.vars.idCode, selectedFunction: acceptEventInvitation, disabledLabel: '已同意' } },
  })
  expect((await call('周敏', queryOperations, asked))[0]!.disabledLabel).toBe('已同意')
})

test('a notice that was read waits again when it is put aside', async () => {
  const waiting = () => call('周敏', codes.queryNotices, { vars: { from: 0, size: 10 } })
  const { idCode } = (await waiting())[0]!
  const found = async () => (await waiting()).find(notice => notice.idCode === idCode)
  await call('周敏', codes.finishNotice, { object: { idCode } })
  expect(await found()).toBeUndefined()
  await call('周敏', codes.postponeNotice, { object: { idCode } })
  expect(await found()).toMatchObject({ priority: 2, read: true })
})

test('forwarded messages are read where they were brought to, and secrets stay', async () => {
  const pair = await call('周敏', codes.getPrivateTopic, { object: { idCode: personId('何佳怡') } })
  const forward = (messageList: { idCode: string }[]) =>
    call('周敏', codes.forwardMessages, { object: pair, vars: { messageList } })
  const secret = await say('陈思远', '先别说', { isPrivate: true, receivers: [{ idCode: personId('周敏') }] })
  await expect(forward([secret])).rejects.toThrow('密聊消息不能转发')

  const lines = [await say('陈思远', '带尺子'), await say('周敏', '好的')]
  expect((await forward([lines[0]!])).content.text).toBe('带尺子')
  const { content } = await forward(lines.reverse())
  const [collection] = content.relatedTos
  expect(collection).toMatchObject({ title: '采购与供应的聊天记录', lines: ['陈思远：带尺子', '周敏：好的'] })

  const read = (who: Name) => call(who, codes.queryCollection, { vars: { idCode: collection!.idCode } })
  const { db } = team.server
  const asked = vi.spyOn(db, 'all')
  expect((await read('何佳怡'))[0]!.messages.map(one => one.content.text)).toEqual(['带尺子', '好的'])
  const [question, ...values] = asked.mock.calls.find(([sql]) => sql.includes('FROM noticeContents'))!
  asked.mockRestore()
  // nobody reads all that was ever said
  const plan = db.get<{ detail: string }>(`EXPLAIN QUERY PLAN ${question}`, ...values)
  expect(plan?.detail).toContain('SEARCH noticeContents')
  await expect(read('陈思远')).rejects.toThrow('没有权限')
  await expect(
    call('孙浩然', codes.forwardMessages, { object: group, vars: { messageList: [await forward(lines)] } }),
  ).rejects.toThrow('没有权限')
})

test('a task in a room is answered by what is handed in for it, which leads to the task', async () => {
  const object = await call('何佳怡', codes.pullTopic, {
    object: { idCode: demoId(EventClass.Event, '客户服务手册 2.0') },
  })
  const { messages } = await call('何佳怡', codes.getMessages, { object: object!, vars: {} })
  const task = messages.find(({ content }) => content.text === '退换货流程')!
  const cardFor = async (who: Name, { idCode }: { idCode: string }) =>
    (await call(who, queryThing, { vars: { idCode } }))[0]
  expect(await cardFor('周敏', task)).toMatchObject({ title: '退换货流程', _rule: { 'sov-v': { outputs: [{}] } } })

  const plain = await say('何佳怡', '好', { preMessage: task }, object)
  expect(plain.classCodes).not.toContain(ThingClass.Feedback)
  const feedback = await say('何佳怡', '写完了', { preMessage: task, tags: [MessageType_Feedback] }, object)
  expect(feedback.classCodes).toContain(ThingClass.Feedback)
  expect(await cardFor('周敏', feedback)).toMatchObject({ title: '退换货流程', content: { text: '写完了' } })
  await expect(cardFor('陈思远', feedback)).rejects.toThrow('没有权限')

  await call('何佳怡', codes.cancelMessages, { vars: { messageList: [feedback] } })
  expect(await cardFor('周敏', feedback)).toBeUndefined()
})
