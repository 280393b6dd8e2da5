import * as codes from '@/model/messages'
import { asRead } from '@/model/markdown'
import { MessageClass, type Message, type MessageCollection } from '@/model/messages'
import { answer, refuse, type Call } from '../../answers'
import { collect, collected, copiedContent, readsCollection, type CollectedRow } from './collections'
import { post, roomToSpeak } from './messages'
import { contentOf, messageRow, previewOf } from './records'
import { ASSISTANT, peopleOf, personBrief, roomFor, topicRow, type Caller } from './rooms'
import type { MessageRow } from './tables'
import { iso } from '../events/records'

const MOST = 100
const SHOWN_LINES = 3

/** Secrets stay where they were told, and so does what was taken back. */
function toForward(call: Call, idCode: string): MessageRow {
  const row = messageRow(call, idCode)
  if (!row || row.state) refuse('消息不存在或已被撤回', 'message.notFound')
  if (row.isPrivate) refuse('密聊消息不能转发', 'message.private')
  roomFor(call, { idCode: row.topic })
  return row
}

function titleOf(caller: Caller, topic: string) {
  const { kind, title } = topicRow(caller, topic)!
  const names = peopleOf(caller, topic).map(({ user }) => personBrief(caller, user).name ?? '')
  return `${kind === 'private' ? names.join('和') : title}的聊天记录`
}

/** Brings messages of one room to another: one as it is, several as a collection. */
export const forward = (caller: Caller, topic: string, rows: MessageRow[], createTime?: number) =>
  caller.db.transaction(() => {
    const [first, another] = rows
    if (!another) {
      const content = copiedContent(caller, first!)
      // from now on they are the words of whoever brings them
      if (first!.creator === ASSISTANT.idCode) content.text = asRead(content.text)
      return post(caller, { topic, content, createTime })
    }
    const collection: MessageCollection = {
      idCode: collect(caller, rows),
      classCodes: [MessageClass.Collection],
      title: titleOf(caller, first!.topic),
      // told to everybody, so nobody is "you" here
      lines: rows.slice(0, SHOWN_LINES).map(row => previewOf({ ...caller, user: { idCode: '' } }, row, false)),
    }
    return post(caller, { topic, content: { text: '', relatedTos: [collection] }, createTime })
  })

answer(codes.forwardMessages, call => {
  const topic = roomToSpeak(call).idCode
  const list = call.vars.messageList ?? []
  if (!list.length) refuse('请选择消息')
  if (list.length > MOST) refuse(`一次最多转发${MOST}条消息`)
  const rows = list.map(({ idCode }) => toForward(call, idCode)).sort((one, two) => one.idx - two.idx)
  return forward(call, topic, rows)
})

const toMessage = (caller: Caller, { content, creator, createTime }: CollectedRow, idx: number): Message => ({
  idCode: content,
  classCodes: [MessageClass.Message],
  idx,
  topic: { idCode: '' },
  creator: personBrief(caller, creator),
  createTime: iso(createTime),
  content: contentOf(caller, content),
  sendTos: [],
  isPrivate: false,
})

answer(codes.queryCollection, call => {
  const { idCode } = call.vars
  if (!readsCollection(call, idCode)) refuse('没有权限', 'message.notFound')
  return [{ messages: collected(call, idCode).map((row, idx) => toMessage(call, row, idx)) }]
})
