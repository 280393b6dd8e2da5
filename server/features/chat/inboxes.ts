import { PushType_Message_Read } from '@/model/constants'
import * as codes from '@/model/messages'
import { MessageClass, type Inbox } from '@/model/messages'
import { newIdCode } from '@/model/objects'
import { answer, type Call } from '../../answers'
import { countOf, pageOf } from '../../paging'
import { previewOf } from './records'
import { eventAbove, peopleOf, personBrief, roomFor, topicRow, toTopic, type Caller } from './rooms'
import { SEES_MESSAGE, type MessageRow, type TopicRow } from './tables'
import { eventRow, Role, roleIn } from '../events/access'
import { iso } from '../events/records'

interface BoxRow {
  topic: string
  idCode: string | null
  topped: number | null
  hiddenTo: number | null
  last: number | null
  createTime: number
  unread: number
}

/** Rooms where somebody has written, or that the user has opened. */
const BOXES = `SELECT topics.idCode AS topic, inboxes.idCode, topped, hiddenTo, last.idx AS last,
    coalesce(last.createTime, topics.createTime) AS createTime,
    CASE WHEN last.idx > coalesce(readTo, 0) THEN (SELECT count(*) FROM messages
      WHERE topic = topics.idCode AND idx > coalesce(readTo, 0) AND creator <> ?1 AND state IS NULL AND ${SEES_MESSAGE})
      ELSE 0 END AS unread
  FROM topicPeople JOIN topics ON topics.idCode = topicPeople.topic
    LEFT JOIN inboxes ON inboxes.topic = topics.idCode AND inboxes.user = topicPeople.user
    LEFT JOIN messages AS last ON last.idx = (
      SELECT max(idx) FROM messages WHERE messages.topic = topics.idCode AND ${SEES_MESSAGE})
  WHERE topicPeople.user = ?1 AND (last.idx IS NOT NULL OR inboxes.idCode IS NOT NULL)`
/** Whoever hid one finds it again once somebody has written there. */
const IS_LISTED = '(hiddenTo IS NULL OR last.idx > hiddenTo)'

/** The user's own record of a room, made when it is first needed. */
export function boxOf({ db, user }: Caller, topic: string) {
  db.insert('inboxes', { topic, user: user.idCode, idCode: newIdCode(MessageClass.Inbox) }, 'ignore')
}

/** The event above a group, whose people may be strangers there. */
function projectOf(caller: Caller, row: TopicRow) {
  const event = row.parent && eventRow(caller.server, eventAbove(caller, row))
  return event && roleIn(caller, event) > Role.none ? { idCode: event.idCode } : undefined
}

function toInbox(caller: Caller, { topic, idCode, topped, last, createTime, unread }: BoxRow): Inbox {
  const row = topicRow(caller, topic)!
  const message = last ? caller.db.get<MessageRow>('SELECT * FROM messages WHERE idx = ?', last) : undefined
  const other =
    row.kind === 'private' ? peopleOf(caller, topic).find(({ user }) => user !== caller.user.idCode) : undefined
  return {
    idCode: idCode ?? `${MessageClass.Inbox}@${topic.slice(topic.indexOf('@') + 1)}`,
    topic: { ...toTopic(caller, row), project: projectOf(caller, row) },
    ...(other && { other: personBrief(caller, other.user) }),
    topped: !!topped,
    newCount: unread,
    content: message ? previewOf(caller, message, row.kind === 'private') : '',
    last: last ?? 0,
    lastModifyTime: iso(createTime),
  }
}

answer(codes.getInboxes, call => {
  const { db, user, vars } = call
  // whoever has read on in the list keeps his place there, and there are no more than his own
  const [size] = pageOf(vars, { usual: 20, most: Infinity })
  const before = Date.parse(vars.before ?? '') || Number.MAX_SAFE_INTEGER
  // whoever takes part in thousands of events has few rooms, and finding them takes the longest
  const all = db.all<BoxRow>(`${BOXES} AND ${IS_LISTED} ORDER BY createTime DESC, last.idx DESC`, user.idCode)
  const rows = all.filter(({ topped, createTime }) => !topped && createTime < before)
  // the next page begins behind a time, so all that have it come together
  const page = rows.filter(({ createTime }, place) => place < size || createTime === rows[size - 1]!.createTime)
  return {
    boxes: page.map(row => toInbox(call, row)),
    topped: all.filter(({ topped }) => topped).map(row => toInbox(call, row)),
    isPageEnd: page.length === rows.length,
    newCount: all.reduce((sum, { unread }) => sum + unread, 0),
  }
})

const boxIn = ({ db, user }: Caller, topic: string) =>
  db.get<BoxRow>(`SELECT * FROM (${BOXES}) WHERE topic = ?2`, user.idCode, topic)

answer(codes.getInbox, call => {
  const row = boxIn(call, call.object.idCode!)
  return row ? toInbox(call, row) : null
})

/** Callers name the room or their box of it. */
function boxedRoom(call: Call) {
  const { topic } = call.object as { topic?: { idCode: string } }
  const { row } = roomFor(call, topic ?? call.object)
  boxOf(call, row.idCode)
  return row
}

const lastOf = ({ db }: Pick<Caller, 'db'>, topic: string) =>
  db.get<{ idx: number | null }>('SELECT max(idx) AS idx FROM messages WHERE topic = ?', topic)!.idx ?? 0

const setBox = (fields: string) => (call: Call) => {
  const { idCode } = boxedRoom(call)
  call.db.run(`UPDATE inboxes SET ${fields} WHERE topic = ? AND user = ?`, idCode, call.user.idCode)
}
answer(codes.topInbox, setBox('topped = 1, hiddenTo = NULL'))
answer(codes.untopInbox, setBox('topped = 0'))

/** Never back, since a call may come late or twice. */
function moveOn({ db, user }: Caller, topic: string, field: 'readTo' | 'hiddenTo', upTo: unknown) {
  const last = lastOf({ db }, topic)
  const place = upTo === undefined ? last : Math.min(countOf(upTo), last)
  db.run(
    `UPDATE inboxes SET ${field} = max(coalesce(${field}, 0), ?) WHERE topic = ? AND user = ?`,
    place,
    topic,
    user.idCode,
  )
}
/** What somebody sends or forwards says nothing of what he has read: only a room that he has open does. */
export function markRead(caller: Caller, topic: string, upTo?: number) {
  boxOf(caller, topic)
  moveOn(caller, topic, 'readTo', upTo)
}
answer(codes.hideInbox, call => {
  const { idCode } = boxedRoom(call)
  const { upTo } = call.vars
  moveOn(call, idCode, 'readTo', upTo)
  moveOn(call, idCode, 'hiddenTo', upTo)
  call.db.run('UPDATE inboxes SET topped = 0 WHERE topic = ? AND user = ?', idCode, call.user.idCode)
})
answer(codes.readInbox, call => {
  const { idCode } = boxedRoom(call)
  markRead(call, idCode, call.vars.upTo)
  const data = { topic: { idCode }, newCount: boxIn(call, idCode)?.unread ?? 0 }
  call.server.pushes.send(call.user.idCode, { type: PushType_Message_Read, data })
})
