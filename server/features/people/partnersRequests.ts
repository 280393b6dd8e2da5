/*
 * Handles requests to become partners, from asking to the answer. Asking stores an open row and
 * sends the receiver a notice with a card; accepting turns the pair into partners and tells the
 * sender, and refusing only changes the row. Old requests are expired by endOld when somebody
 * asks, lists, counts or answers, not by a timer. New code that relies on open rows should
 * therefore call it first.
 */
import { FunctionType } from '@/model/constants'
import { MessageTag } from '@/model/messageCards'
import { newIdCode, type UserRecord } from '@/model/objects'
import * as codes from '@/model/partners'
import { TeamClass } from '@/model/teams'
import { answer, refuse, type Call } from '../../answers'
import { tables } from '../../db'
import type { TeamServer } from '../../teamServer'
import { personFor, userByAccount, userOf, userRow } from '../../users'
import { cardOf, messageCard, operation } from '../chat/cards'
import { notify } from '../chat/notices'
import { addPartners, arePartners } from './partners'

const { ReceivedState, SentState } = codes

// The index allows one open request for each sender and receiver, while answered ones may pile up
// beside it. Its literal 0 has to stay equal to SentState.open, or repeated requests would no
// longer be ignored.
tables(`
  CREATE TABLE IF NOT EXISTS partnerRequests (
    idCode TEXT PRIMARY KEY, sender TEXT NOT NULL, receiver TEXT NOT NULL, remark TEXT NOT NULL DEFAULT '',
    state INTEGER NOT NULL, changedAt INTEGER NOT NULL, remarkName TEXT NOT NULL DEFAULT ''
  ) WITHOUT ROWID;
  CREATE UNIQUE INDEX IF NOT EXISTS partnerRequests_open ON partnerRequests (sender, receiver) WHERE state = 0;
`)

interface RequestRow {
  idCode: string
  sender: string
  receiver: string
  remark: string
  remarkName: string
  state: number
}

/** A request that nobody answered for so long has expired. */
const OPEN_MS = 30 * 86_400_000

/**
 * The comparison is strict: a request 31 days old expires, one of exactly 30 days doesn't yet.
 * Leaving changedAt alone keeps it at its old place in the lists.
 */
const endOld = ({ db }: Pick<TeamServer, 'db'>) =>
  db.run(
    'UPDATE partnerRequests SET state = ? WHERE state = ? AND changedAt < ?',
    SentState.expired,
    SentState.open,
    Date.now() - OPEN_MS,
  )

interface Asked {
  receiver: string
  remark?: string
  remarkName?: string
}

/** One that is open already stays as it is. Answers those that are new, by their receivers. */
export function request({ db }: TeamServer, sender: string, asked: Asked[]) {
  // The ids are made before the insert, so that looking for them afterwards shows which rows were
  // really written.
  const ids = asked.map(({ receiver, remark = '', remarkName = '' }) => [
    newIdCode(codes.PartnerClass.Request),
    receiver,
    remark,
    remarkName,
  ])
  // json_each turns the list into rows, so one statement serves any number of people; positions 0
  // to 3 are id, receiver, remark and remarkName. OR IGNORE skips whoever has an open request from
  // this sender, and also a receiver named twice, of whom the first entry counts.
  db.run(
    `INSERT OR IGNORE INTO partnerRequests (idCode, sender, receiver, remark, state, changedAt, remarkName)
      SELECT value ->> 0, ?, value ->> 1, value ->> 2, ?, ?, value ->> 3 FROM json_each(?)`,
    sender,
    SentState.open,
    Date.now(),
    JSON.stringify(ids),
  )
  // Ignored rows never got their new id. With two people asked and one request already open, this
  // finds one row.
  const made = db.all<{ receiver: string; idCode: string }>(
    `SELECT receiver, partnerRequests.idCode FROM json_each(?) JOIN partnerRequests ON idCode = value ->> 0`,
    JSON.stringify(ids),
  )
  return new Map(made.map(({ receiver, idCode }) => [receiver, idCode]))
}

/**
 * Touches only an open request in the given direction, and changes nothing when there is none.
 */
const answerOpen = ({ db }: Pick<TeamServer, 'db'>, sender: string, receiver: string, state: number) =>
  db.run(
    'UPDATE partnerRequests SET state = ?, changedAt = ? WHERE sender = ? AND receiver = ? AND state = ?',
    state,
    Date.now(),
    sender,
    receiver,
    SentState.open,
  )

/** What the two had asked each other is answered. */
export function becomePartners(server: TeamServer, one: string, other: string) {
  // The partnership and the closing of requests belong together: otherwise partners could be left
  // with a request still waiting between them.
  server.db.transaction(() => {
    addPartners(server, one, other)
    // Either may have asked the other, or both, so both directions are closed.
    answerOpen(server, one, other, SentState.accepted)
    answerOpen(server, other, one, SentState.accepted)
  })
}

function send({ server, user }: Call, asked: Asked[], text = '') {
  const made = request(server, user.idCode, asked)
  const card = (receiver: string) => cardOf(made.get(receiver)!)
  // Only receivers of new requests are notified, so asking again doesn't send the notice again. It
  // also means that the lookup in card finds an id for each of them.
  notify(server, [...made.keys()], { creator: user.idCode, title: `${user.name}请求加您为伙伴`, text, card })
}

export function askPartner(call: Call, { idCode, phone }: Partial<UserRecord>, remark?: string) {
  const { server, user } = call
  // An id goes before a phone number. With neither, person stays undefined and is refused like
  // somebody unregistered.
  const person = idCode ? userRow(server, idCode) : phone ? userByAccount(server, phone) : undefined
  if (!person?.registered) refuse('该用户尚未注册')
  if (person.idCode === user.idCode) refuse('不能添加自己为伙伴')
  if (arePartners(server, user.idCode, person.idCode)) refuse('你们已经是伙伴了')
  // Must come before sending: an outdated row that still counts as open would make the insert
  // ignore the new request.
  endOld(server)
  send(call, [{ receiver: person.idCode, remark }], remark)
}
// The two calls differ only in where the person is named: in vars.friend here, as the object
// itself in the next.
answer(codes.addPartner, call => askPartner(call, call.vars.friend ?? {}, call.vars.remark))
answer(codes.invitePartner, call => askPartner(call, call.object, call.vars?.remark))

/** Numbers come from a phone book: whoever needs no invitation is passed over. */
answer(codes.invitePhones, call => {
  const { server, db, user, vars } = call
  const phones = vars.phoneList ?? []
  // Names are found by the number exactly as written, so '137-0000-0031' in one list doesn't match
  // '13700000031' in the other.
  const names = new Map(vars.personList?.map(({ phone, name }) => [phone, name]))
  if (!phones.length || phones.some(phone => !phone)) refuse('手机号不能为空')
  db.transaction(() => {
    endOld(server)
    // A number that nobody has registered gets a person here, so that the request has a receiver.
    // Asking a single person through askPartner refuses such a number instead.
    const people = phones.map(phone => ({
      receiver: personFor(server, { phone }).idCode,
      remarkName: names.get(phone),
    }))
    send(
      call,
      people.filter(({ receiver }) => receiver !== user.idCode && !arePartners(server, user.idCode, receiver)),
    )
  })
})

/**
 * The side is pasted in as a column name, which its type limits to two words. The remarkName is
 * the sender's own name for the person, so it is left out of what the receiver gets.
 */
function requests(call: Call, side: 'sender' | 'receiver') {
  endOld(call)
  const { server, db, user } = call
  return db
    .all<RequestRow>(`SELECT * FROM partnerRequests WHERE ${side} = ? ORDER BY changedAt DESC, idCode`, user.idCode)
    .map(({ sender, receiver, remarkName, ...row }) => ({
      ...row,
      ...(side === 'sender' && { remarkName }),
      classCodes: [codes.PartnerClass.Request],
      sender: userOf(server, sender)!,
      receiver: userOf(server, receiver)!,
    }))
}

answer(codes.getSentRequests, call => requests(call, 'sender'))
answer(codes.getRequestedPhones, call => ({
  requestList: requests(call, 'sender')
    .filter(({ state }) => state === SentState.open)
    .map(({ receiver }) => ({ phone: receiver.phone ?? '' })),
}))
// Receivers don't see expired requests at all, and a refusal has a code of its own on their side;
// other states pass unchanged.
answer(codes.getReceivedRequests, call =>
  requests(call, 'receiver')
    .filter(({ state }) => state !== SentState.expired)
    .map(row => ({ ...row, state: row.state === SentState.refused ? ReceivedState.refused : row.state })),
)

answer(codes.getWaitingCounts, call => {
  endOld(call)
  // The first argument is a table with the start of its condition: 'partnerRequests WHERE
  // receiver' becomes '… WHERE receiver = ? AND state = ?'. It must be fixed text that ends in a
  // column name.
  const count = (sql: string, state: number | string) =>
    call.db.get<{ count: number }>(`SELECT count(*) AS count FROM ${sql} = ? AND state = ?`, call.user.idCode, state)!
      .count
  return {
    verifyCount: count('partnerRequests WHERE receiver', SentState.open),
    teamInvitationCount: count('teamInvitations WHERE user', TeamClass.Inviting),
  }
})

/** Only who was asked may answer, and once. */
function openRequest(call: Call<{ request: Partial<codes.FriendRequestRecord> }>) {
  // Without this, a request past its 30 days could still be accepted if nobody had listed it
  // since.
  endOld(call)
  const found = call.db.get<RequestRow>(
    'SELECT * FROM partnerRequests WHERE idCode = ? AND receiver = ? AND state = ?',
    call.vars.request?.idCode ?? '',
    call.user.idCode,
    SentState.open,
  )
  // An unknown id, another person's request, and one already answered or expired all get the same
  // refusal.
  return found ?? refuse('该请求已失效')
}
answer(codes.acceptRequest, call => {
  const { server, user } = call
  // The sender is taken from the stored row, not from the record that the client sent.
  const { sender } = openRequest(call)
  becomePartners(server, sender, user.idCode)
  notify(server, sender, { creator: user.idCode, title: `${user.name ?? ''} 同意了您的伙伴请求` })
})
answer(codes.refuseRequest, call => {
  // At most one request is open for this pair, so naming sender and receiver hits the very row
  // that was found. The sender gets no notice.
  answerOpen(call, openRequest(call).sender, call.user.idCode, SentState.refused)
})

messageCard(codes.PartnerClass.Request, MessageTag.buttons, ({ db, user }, idCode) => {
  // Only the receiver finds a row, so nobody else gets buttons.
  const found = db.get<RequestRow>(
    'SELECT * FROM partnerRequests WHERE idCode = ? AND receiver = ?',
    idCode,
    user.idCode,
  )
  if (!found) return
  // An expired request has no entry here and falls back to '已失效' below.
  const answers = { [SentState.accepted]: '已同意', [SentState.refused]: '已拒绝' } as Record<number, string>
  const more = { functionType: FunctionType.Bl, conditionExpression: { request: { idCode } } }
  return {
    operationList: [operation(codes.acceptRequest, '同意', more), operation(codes.refuseRequest, '拒绝', more)],
    disabled: found.state !== SentState.open,
    disabledLabel: found.state === SentState.open ? undefined : (answers[found.state] ?? '已失效'),
  }
})
