import { expect, test } from 'vitest'
import * as codes from '@/model/messages'
import type { Message, MessageToSend } from '@/model/messages'
import { startTeam, type Name } from '../../../server/testTeam'
import { demoId } from '../../../server/demo/ids'
import { personId } from '../../../server/demo/people'
import { takeMessage, takeRead } from './boxes'

const { call } = startTeam()
const reader = '周敏'
const list = () => call(reader, codes.getInboxes, { vars: { size: 50 } })

test('what a phone makes of the messages that it is told of is what the server would answer', async () => {
  const group = { idCode: demoId(codes.TopicClass.Topic, '采购与供应') }
  const pair = await call('李晓明', codes.getPrivateTopic, { object: { idCode: personId(reader) } })
  for (const object of [group, pair]) await call(reader, codes.readInbox, { object })
  const known = await list()
  async function hear({ idCode }: Pick<Message, 'idCode'>, object: { idCode: string }) {
    const { messages } = await call(reader, codes.getMessages, { object, vars: {} })
    const message = messages.find(one => one.idCode === idCode)!
    expect(takeMessage(known, message, personId(reader))).toBe(true)
    expect(known).toEqual(await list())
  }
  const say = async (who: Name, object: { idCode: string }, vars: Partial<MessageToSend>) =>
    hear(await call(who, codes.sendMessage, { object, vars: { receivers: [], isPrivate: false, ...vars } }), object)
  const said = (text: string) => ({ content: { text, links: [], attachments: [], relatedTos: [] } })

  await say('陈思远', group, said('盘点改到周六\n记得带工牌'))
  await say('李晓明', pair, said('到了'))
  // told late: the list knows it
  const { messages: inPair } = await call(reader, codes.getMessages, { object: pair, vars: {} })
  expect(takeMessage(known, inPair.at(-1)!, personId(reader))).toBe(false)
  expect(known).toEqual(await list())
  await say(reader, group, said('好'))
  await call('陈思远', codes.addTopicMembers, { object: group, vars: { members: [{ idCode: personId('林可欣') }] } })
  const { messages } = await call(reader, codes.getMessages, { object: group, vars: {} })
  await hear(messages.at(-1)!, group)

  await call(reader, codes.readInbox, { object: group })
  takeRead(known, group)
  expect(known).toEqual(await list())
  expect(takeRead(known, { idCode: 'topic@0_0' })).toBe(false)
})
