import { previewLine } from '@/model/messageLines'
import { MessageClass, type Message, type NoticeContent } from '@/model/messages'
import { linksIn } from '@/model/objectLinks'
import { personBrief, topicRow, toTopic, type Caller } from './rooms'
import { SEES_MESSAGE, thingOf, type MessageRow } from './tables'
import { iso } from '../events/records'

const EMPTY: NoticeContent = { text: '', links: [], attachments: [], relatedTos: [] }

export function contentOf({ db }: Pick<Caller, 'db'>, idCode: string): NoticeContent {
  const row = db.get<{ data: string }>('SELECT data FROM noticeContents WHERE idCode = ?', idCode)
  const said = { ...EMPTY, ...(JSON.parse(row?.data ?? '{}') as Partial<NoticeContent>) }
  return { ...said, links: linksIn(said.links), idCode, classCodes: [MessageClass.Content] }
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

/** As a list of rooms says what somebody wrote. */
export const previewOf = (caller: Caller, { state, creator, content }: MessageRow, isPair: boolean) =>
  previewLine(
    {
      classCodes: state ? [state] : [],
      creator: personBrief(caller, creator),
      content: contentOf(caller, content),
    },
    creator === caller.user.idCode,
    isPair,
  )
