import * as codes from '@/model/audits'
import { AUDIT, MAX_AUDIT_PEOPLE, type AuditContent, type AuditEntry } from '@/model/audits'
import { newIdCode } from '@/model/objects'
import { answer, refuse, type Call } from '../../answers'
import { settleAudit } from './auditLeaving'
import type { AuditPersonRow } from './auditTables'
import { contentStore } from './contentStore'
import { aboutEvent, endAsked, notify } from '../chat/notices'
import { eventRow, Role, roleIn } from '../events/access'
import { addableKind } from '../events/adding'
import { eventReader } from '../events/eventReader'
import { contentForm } from '../events/kinds'
import { iso } from '../events/records'
import type { ContentRow, EventRow } from '../events/tables'
import { touch } from '../events/write'

type Caller = Pick<Call, 'server' | 'user'>
type Person = AuditPersonRow & { name: string; avatar: string }

addableKind(
  AUDIT,
  { title: '审核', icon: 'ea09', viewPath: 'apps/audit/cards/CrdAuditContent', contentPosition: 2 },
  { order: 66 },
)

const audits = contentStore<object>(AUDIT)

const peopleOf = ({ server: { db } }: Caller, audit: string) =>
  db.all<Person>(
    `SELECT auditPeople.*, name, avatar FROM auditPeople JOIN users ON users.idCode = user
     WHERE audit = ? ORDER BY auditPeople.rowid`,
    audit,
  )

const toEntry = ({ idCode, user, name, avatar, doneTime }: Person): AuditEntry => ({
  idCode,
  user: { idCode: user, name, avatar },
  state: doneTime ? 1 : 0,
  ...(doneTime && { stateTime: iso(doneTime) }),
})

/** Work is audited once everybody has submitted his part, and at once where nobody has to. */
function rightsOf({ user }: Caller, link: ContentRow, role: Role, people: Person[]) {
  const mine = people.find(person => person.user === user.idCode)
  const executors = people.filter(({ audits: does }) => !does)
  // whoever approves an application belongs to it as an observer
  const isOpen = role >= Role.observer && !link.locked
  return {
    canSetting: isOpen && role >= Role.member && (role >= Role.executor || link.creator === user.idCode),
    canExecute: isOpen && !!mine && !mine.audits && !mine.doneTime,
    canAudit: isOpen && !!mine?.audits && !mine.doneTime && executors.every(({ doneTime }) => doneTime),
  }
}

function auditFor(caller: Caller, link: ContentRow): AuditContent {
  const people = peopleOf(caller, link.content)
  return {
    idCode: link.content,
    executors: people.filter(({ audits: does }) => !does).map(toEntry),
    auditors: people.filter(({ audits: does }) => does).map(toEntry),
    ...rightsOf(caller, link, roleIn(caller, eventRow(caller.server, link.event)!), people),
  }
}
contentForm(AUDIT, (_stored, link, caller) => auditFor(caller, link))

answer(codes.getAudit, call => {
  const { link, row } = audits.seen(call, call.object.idCode ? call.object : call.vars)
  const { idCode, title, classCodes } = eventReader(call).self(row)
  return { ...auditFor(call, link), source: { idCode, title, classCodes, members: eventReader(call).members(idCode) } }
})

/** His reminders name the event alone, in which he may have something else to audit. */
const isAskedElse = ({ db, user }: Call, { event, content }: ContentRow) =>
  !!db.get(
    `SELECT 1 FROM auditPeople JOIN contentLinks ON content = audit
      WHERE event = ? AND content <> ? AND user = ? AND doneTime IS NULL`,
    event,
    content,
    user.idCode,
  )

function change(
  call: Call,
  right: 'canSetting' | 'canExecute' | 'canAudit',
  work: (audit: string, row: EventRow) => void,
) {
  // what people answer stays open, like a vote, while what they were asked about is fixed
  const found = right === 'canSetting' ? audits.open(call, call.object) : audits.seen(call, call.object)
  if (!auditFor(call, found.link)[right]) refuse('没有权限进行此操作', 'audit.forbidden')
  call.db.transaction(() => {
    work(found.link.content, found.row)
    if (right !== 'canSetting' && !isAskedElse(call, found.link))
      endAsked(call.server, call.user.idCode, found.row.idCode)
    touch(call.server, found.row, call.user.idCode)
  })
}

const idsOf = (people: Person[]) => people.map(({ user }) => user)
const isSubmitted = (people: Person[]) => people.every(({ audits: does, doneTime }) => does || doneTime)

/** Who submits the work; where nobody does, it is that of whoever had it audited. */
function doersOf(call: Call, audit: string): string[] {
  const doers = idsOf(peopleOf(call, audit).filter(({ audits: does }) => !does))
  return doers.length ? doers : [audits.seen(call, { idCode: audit }).link.creator]
}

/** Whoever has to do something now, or has waited for this, hears of it. */
const tell = (call: Call, row: EventRow, users: string[], text: string) =>
  notify(call.server, users, { creator: call.user.idCode, title: `${text}：${row.title}`, about: [aboutEvent(row)] })

const finish = (call: Call, audit: string) =>
  call.db.run('UPDATE auditPeople SET doneTime = ? WHERE audit = ? AND user = ?', Date.now(), audit, call.user.idCode)

const add = (does: boolean) => (call: Call<{ members: { user: { idCode: string } }[] }>) =>
  change(call, 'canSetting', (audit, row) => {
    const added: string[] = []
    // a colleague may have asked them for the other part
    const others = peopleOf(call, audit).filter(({ audits }) => !!audits !== does)
    for (const { user } of call.vars.members ?? []) {
      if (roleIn({ server: call.server, user }, row) < Role.observer) refuse('只能选择事项的成员')
      const known = others.find(other => other.user === user.idCode)
      if (known) refuse(`${known.name}已是${does ? '执行人' : '审核人'}`)
      const isNew = call.db.insert(
        'auditPeople',
        { idCode: newIdCode(`${AUDIT}Member`), audit, user: user.idCode, audits: does },
        'ignore',
      )
      if (isNew) added.push(user.idCode)
    }
    const { count } = call.db.get<{ count: number }>(
      'SELECT count(*) AS count FROM auditPeople WHERE audit = ? AND audits = ?',
      audit,
      does,
    )!
    if (count > MAX_AUDIT_PEOPLE) refuse(`最多设置${MAX_AUDIT_PEOPLE}个${does ? '审核人' : '执行人'}`)
    // the others know
    if (!does) tell(call, row, added, '请完成后提交审核')
    else if (isSubmitted(peopleOf(call, audit))) tell(call, row, added, '请审核')
  })
answer(codes.addExecutors, add(false))
answer(codes.addAuditors, add(true))

const remove = (does: boolean) => (call: Call<{ members: { user: { idCode: string } }[] }>) =>
  change(call, 'canSetting', (audit, row) => {
    const named = new Set(call.vars.members?.map(({ user }) => user.idCode))
    // a colleague may have taken them off the list already
    const people = peopleOf(call, audit).filter(({ user, audits }) => named.has(user) && !!audits === does)
    if (people.some(({ doneTime }) => doneTime)) refuse(does ? '审核通过后不能移除' : '提交审核后不能移除')
    for (const { idCode } of people) call.db.run('DELETE FROM auditPeople WHERE idCode = ?', idCode)
    if (people.length) passOn(call, audit, row, does)
  })
answer(codes.delExecutors, remove(false))
answer(codes.delAuditors, remove(true))

/**
 * Once all who submit have done their part, it is the others' turn, and once all of these have, it has passed. Who has
 * passed what is there now isn't asked again.
 */
function passOn(call: Call, audit: string, row: EventRow, does: boolean) {
  const people = peopleOf(call, audit)
  const waiting = people.filter(({ doneTime }) => !doneTime)
  if (does) {
    if (people.some(({ audits }) => audits) && !waiting.length) tell(call, row, doersOf(call, audit), '审核已通过')
  } else if (isSubmitted(people)) tell(call, row, idsOf(waiting), '请审核')
}

/** Nobody has passed yet what is submitted now. */
answer(codes.submitAudit, call =>
  change(call, 'canExecute', (audit, row) => {
    call.db.run('UPDATE auditPeople SET doneTime = NULL WHERE audit = ? AND audits = 1', audit)
    finish(call, audit)
    passOn(call, audit, row, false)
  }),
)

/** He may look at a page on which the work stands as it was before somebody sent it back. */
function checkSubmitted(call: Call<codes.Audited>, audit: string) {
  const { submitTime } = call.vars
  const executors = peopleOf(call, audit).filter(({ audits: does }) => !does)
  if (submitTime && submitTime !== codes.submittedAt(executors.map(toEntry))) refuse('已重新提交，请查看后再审核')
}
answer(codes.confirmAudit, call =>
  change(call, 'canAudit', (audit, row) => {
    checkSubmitted(call, audit)
    finish(call, audit)
    passOn(call, audit, row, true)
  }),
)
/** What is changed after this has to be submitted, and passed, again. */
answer(codes.denyAudit, call =>
  change(call, 'canAudit', (audit, row) => {
    checkSubmitted(call, audit)
    call.db.run('UPDATE auditPeople SET doneTime = NULL WHERE audit = ?', audit)
    tell(call, row, doersOf(call, audit), '请修改后重新提交审核')
    settleAudit(call.server, audit)
  }),
)
