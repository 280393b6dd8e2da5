import { MessageClass, type Message, type NoticeContent } from '@/model/messages'
import { personBrief, topicRow, toTopic, type Caller } from './rooms'
import { SEES_MESSAGE, thingOf, type MessageRow } from './tables'
import { iso } from '../events/records'

const EMPTY: NoticeContent = { text: '', links: [], attachments: [], relatedTos: [] }

export function contentOf({ db }: Pick<Caller, 'db'>, idCode: string): NoticeContent {
  const row = db.get<{ data: string }>('SELECT data FROM noticeContents WHERE idCode = ?', idCode)
  return { ...EMPTY, ...(JSON.parse(row?.data ?? '{}') as object), idCode, classCodes: [MessageClass.Content] }
}

export const messageRow = ({ db, user }: Caller, idCode = '') =>
  db.get<MessageRow>(`SELECT * FROM messages WHERE idCode = ?2 AND ${SEES_MESSAGE}`, user.idCode, idCode)

/** Nobody reads any more what was recalled or blocked. */
export function toMessage(caller: Caller, row: MessageRow, quoted = true): Message {
  const { idCode, idx, state, isPrivate, sendTos, preMessage } = row
  const before = quoted && preMessage ? messageRow(caller, preMessage) : undefined
  const kind = state ?? thingOf(row)?.classCode
  return {
    idCode,
    idx,
    classCodes: [MessageClass.Message, ...(kind ? [kind] : [])],
    topic: toTopic(caller, topicRow(caller, row.topic)!),
    creator: personBrief(caller, row.creator),
    createTime: iso(row.createTime),
    content: state && state !== MessageClass.System ? EMPTY : contentOf(caller, row.content),
    ...(before && { preMessage: toMessage(caller, before, false) }),
    sendTos: (JSON.parse(sendTos) as string[]).map(user => personBrief(caller, user)),
    isPrivate: !!isPrivate,
    ...(row.clientId && { clientId: row.clientId }),
  }
}

/** One line that says what somebody wrote. */
export function previewOf(caller: Caller, row: MessageRow, isPair: boolean): string {
  const isMine = row.creator === caller.user.idCode
  const name = personBrief(caller, row.creator).name ?? ''
  if (row.state === MessageClass.Cancelled) return `${isMine ? '你' : `“${name}”`}撤回了一条消息`
  if (row.state === MessageClass.System) return contentOf(caller, row.content).text
  if (row.state) return '该消息已被屏蔽'
  const { text, attachments, links, relatedTos } = contentOf(caller, row.content)
  const said =
    text.trim().split('\n')[0] ||
    (attachments.length ? `[附件] ${attachments[0]!.filename}` : '') ||
    links[0]?.title ||
    `[卡片] ${relatedTos[0]?.title ?? ''}`
  return isPair || isMine ? said : `${name}：${said}`
}
