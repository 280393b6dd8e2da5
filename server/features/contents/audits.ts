import * as codes from '@/model/audits'
import { AUDIT, MAX_AUDIT_PEOPLE, type AuditContent, type AuditEntry } from '@/model/audits'
import { newIdCode } from '@/model/objects'
import { answer, refuse, type Call } from '../../answers'
import { settleAudit } from './auditLeaving'
import type { AuditPersonRow } from './auditTables'
import { contentStore } from './contentStore'
import { aboutEvent, notify } from '../chat/notices'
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

/** Work is audited once everybody has submitted his part. */
function rightsOf({ user }: Caller, link: ContentRow, role: Role, people: Person[]) {
  const mine = people.find(person => person.user === user.idCode)
  const executors = people.filter(({ audits: does }) => !does)
  // whoever approves an application belongs to it as an observer
  const isOpen = role >= Role.observer && !link.locked
  return {
    canSetting: isOpen && role >= Role.member && (role >= Role.executor || link.creator === user.idCode),
    canExecute: isOpen && !!mine && !mine.audits && !mine.doneTime,
    canAudit:
      isOpen && !!mine?.audits && !mine.doneTime && executors.length > 0 && executors.every(({ doneTime }) => doneTime),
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
    touch(call.server, found.row, call.user.idCode)
  })
}

const add = (does: boolean) => (call: Call<{ members: { user: { idCode: string } }[] }>) =>
  change(call, 'canSetting', (audit, row) => {
    for (const { user } of call.vars.members ?? []) {
      if (roleIn({ server: call.server, user }, row) < Role.observer) refuse('只能选择事项的成员')
      call.db.insert(
        'auditPeople',
        { idCode: newIdCode(`${AUDIT}Member`), audit, user: user.idCode, audits: does },
        'ignore',
      )
    }
    const { count } = call.db.get<{ count: number }>(
      'SELECT count(*) AS count FROM auditPeople WHERE audit = ? AND audits = ?',
      audit,
      does,
    )!
    if (count > MAX_AUDIT_PEOPLE) refuse(`最多设置${MAX_AUDIT_PEOPLE}个${does ? '审核人' : '执行人'}`)
  })
answer(codes.addExecutors, add(false))
answer(codes.addAuditors, add(true))

const remove = (does: boolean) => (call: Call<{ members: { user: { idCode: string } }[] }>) =>
  change(call, 'canSetting', (audit, row) => {
    for (const { user } of call.vars.members ?? []) {
      const gone = call.db.run(
        'DELETE FROM auditPeople WHERE audit = ? AND user = ? AND audits = ? AND doneTime IS NULL',
        audit,
        user.idCode,
        does,
      )
      if (!gone) refuse(does ? '审核通过后不能移除' : '提交审核后不能移除')
    }
    passOn(call, audit, row, does)
  })
answer(codes.delExecutors, remove(false))
answer(codes.delAuditors, remove(true))

/** Whoever has to do something now, or has waited for this, hears of it. */
function tellPeople(call: Call, audit: string, row: EventRow, does: boolean, text: string) {
  for (const { user, audits: auditing } of peopleOf(call, audit)) {
    if (!!auditing === does)
      notify(call.server, user, { creator: call.user.idCode, title: `${text}：${row.title}`, about: [aboutEvent(row)] })
  }
}

/** Once all who submit have done their part, it is the others' turn, and once all of these have, it has passed. */
function passOn(call: Call, audit: string, row: EventRow, does: boolean) {
  const people = peopleOf(call, audit)
  const parts = people.filter(({ audits }) => !!audits === does)
  const isDone = (does ? people : parts).every(({ doneTime }) => doneTime)
  if (parts.length && isDone) tellPeople(call, audit, row, !does, does ? '审核已通过' : '请审核')
}

const finish = (call: Call, does: boolean) => (audit: string, row: EventRow) => {
  call.db.run('UPDATE auditPeople SET doneTime = ? WHERE audit = ? AND user = ?', Date.now(), audit, call.user.idCode)
  passOn(call, audit, row, does)
}
answer(codes.submitAudit, call => change(call, 'canExecute', finish(call, false)))
answer(codes.confirmAudit, call => change(call, 'canAudit', finish(call, true)))
/** What is changed after this has to be submitted, and passed, again. */
answer(codes.denyAudit, call =>
  change(call, 'canAudit', (audit, row) => {
    call.db.run('UPDATE auditPeople SET doneTime = NULL WHERE audit = ?', audit)
    tellPeople(call, audit, row, false, '请修改后重新提交审核')
    settleAudit(call.server, audit)
  }),
)
