import * as codes from '../../../src/model/approvals'
import { APPROVAL, APPROVAL_NODE } from '../../../src/model/approvals'
import { EventClass } from '../../../src/model/eventClasses'
import { newIdCode } from '../../../src/model/objects'
import { answer, Refusal, refuse, type Call } from '../../answers'
import { approvalFor, approvalOf, currentNode, keyOf, nodesOf } from './approvalRecords'
import { makeRequest } from './approvalRequests'
import type { NodeRow } from './approvalTables'
import { contentStore } from './contentStore'
import { eventRow } from '../events/access'
import { addableKind } from '../events/adding'
import { whenCopied } from '../events/copying'
import { eventReader } from '../events/depths'
import { contentForm } from '../events/kinds'
import type { ContentRow } from '../events/tables'
import { touch } from '../events/write'
import { notify } from '../chat/notices'

addableKind(
  APPROVAL,
  { title: '审批', icon: 'ea0e', viewPath: 'apps/audit/cards/CrdApproveContent', contentPosition: 2 },
  { name: '审批', order: 68 },
)

const contents = contentStore<{ of?: string; sendRemark?: string }>(APPROVAL)
contentForm(APPROVAL, (_stored, link, caller) => approvalFor(caller, link))

/** The approvers of a template are those of every event that is made from it. */
whenCopied(APPROVAL, ({ db }, from, to) => {
  for (const { position, user } of db.all<NodeRow>('SELECT * FROM approveNodes WHERE content = ?', from))
    db.run(
      'INSERT INTO approveNodes (idCode, content, position, user) VALUES (?, ?, ?, ?)',
      newIdCode(APPROVAL_NODE),
      to,
      position,
      user,
    )
})

/** The event that the request is about, also for a content in its snapshot. */
const liveEvent = ({ db, server }: Call, link: ContentRow) =>
  eventRow(
    server,
    db.get<ContentRow>('SELECT event FROM contentLinks WHERE content = ?', keyOf(link))?.event ?? link.event,
  )!

answer(codes.getApproval, call => {
  const { link } = contents.seen(call, call.object.idCode ? call.object : call.vars)
  const reader = eventReader(call)
  const { idCode, title, classCodes } = reader.self(liveEvent(call, link))
  return { ...approvalFor(call, link), source: { idCode, title, classCodes, members: reader.members(idCode) } }
})

answer(codes.createApproval, call => {
  const { link, row } = contents.open(call, call.vars.approveContent)
  const idCode = approvalOf(call, link.content)?.snapshot ?? makeRequest(call, link, row)
  touch(call.server, row, call.user.idCode)
  return { idCode, classCodes: [EventClass.Event, EventClass.Snapshot] }
})

function change(call: Call, object: { idCode?: string }, right: 'canSet' | 'canStart' | 'canApprove') {
  const { link } = contents.seen(call, object)
  if (!approvalFor(call, link)[right]) refuse('没有权限进行此操作', 'approval.forbidden')
  return { link, content: keyOf(link) }
}

export function sees(caller: Parameters<typeof contents.seen>[0], idCode: string) {
  try {
    return !!contents.seen(caller, { idCode })
  } catch (error) {
    if (error instanceof Refusal) return false
    throw error
  }
}

answer(codes.addApprover, call => {
  const { content } = change(call, call.object, 'canSet')
  const { user, index } = call.vars
  if (!sees({ server: call.server, user }, content)) refuse('审批人看不到此内容，请先添加为成员')
  call.db.run(
    'INSERT INTO approveNodes (idCode, content, position, user) VALUES (?, ?, ?, ?)',
    newIdCode(APPROVAL_NODE),
    content,
    Math.trunc(Number(index)) || nodesOf(call, content).length + 1,
    user.idCode,
  )
})

const nodeFor = (call: Call) =>
  call.db.get<NodeRow>('SELECT * FROM approveNodes WHERE idCode = ?', call.object.idCode ?? '') ??
  refuse('审批人不存在或已被移除', 'approval.noNode')

answer(codes.delApprover, call => {
  const node = nodeFor(call)
  change(call, { idCode: node.content }, 'canSet')
  if (node.passed) refuse('审批通过后不能移除')
  call.db.run('DELETE FROM approveNodes WHERE idCode = ?', node.idCode)
})

answer(codes.setSendRemark, call => {
  const { content } = change(call, call.vars.object, 'canSet')
  const sendRemark = String(call.vars.sendRemark ?? '')
  if (call.db.run('UPDATE approvals SET remark = ? WHERE content = ?', sendRemark, content)) return
  const found = contents.open(call, call.vars.object)
  contents.save(call, found, { ...found.stored, sendRemark })
})

const log = ({ db, user }: Call, content: string, actionType: number, remark: unknown) =>
  db.run(
    'INSERT INTO approveLogs VALUES (?, ?, ?, ?, ?)',
    content,
    actionType,
    user.idCode,
    String(remark ?? ''),
    Date.now(),
  )

/** Whoever has to do something now hears of it; a tap opens the request. */
function tellNext(call: Call<unknown>, content: string) {
  const [approval, nodes] = [approvalOf(call, content)!, nodesOf(call, content)]
  const { title } = eventRow(call.server, approval.snapshot)!
  const about = [{ idCode: approval.snapshot, classCodes: [EventClass.Event, EventClass.Snapshot], title }]
  const next = currentNode(approval, nodes)
  const done = nodes.every(({ passed }) => passed) ? '审批已通过' : '审批被退回'
  notify(call.server, next?.user ?? approval.applicant, {
    creator: call.user.idCode,
    title: `${next ? '请审批' : done}：${title}`,
    about,
  })
}

/** Who sent it back is asked again; who passed it isn't. */
answer(codes.startApproval, call => {
  const { link, content } = change(call, call.object, 'canStart')
  const remark = String(call.vars.remark ?? '').trim()
  if (!nodesOf(call, content).length) refuse('请先添加审批人')
  if (!remark) refuse('请输入申请说明')
  call.db.transaction(() => {
    call.db.run('UPDATE approveNodes SET passed = NULL WHERE content = ? AND passed = 0', content)
    call.db.run(
      'UPDATE approvals SET running = 1, remark = ?, sendTime = ? WHERE content = ?',
      remark,
      Date.now(),
      content,
    )
    log(call, content, 0, remark)
    touch(call.server, liveEvent(call, link), call.user.idCode)
  })
  tellNext(call, content)
})

const decide = (passed: boolean) => (call: Call<{ remark: string }>) => {
  const { idCode, content } = nodeFor(call)
  const { link } = change(call, { idCode: content }, 'canApprove')
  if (currentNode(approvalOf(call, content), nodesOf(call, content))?.idCode !== idCode) refuse('还没有轮到此审批人')
  call.db.transaction(() => {
    call.db.run('UPDATE approveNodes SET passed = ? WHERE idCode = ?', passed, idCode)
    const isOver = !passed || nodesOf(call, content).every(node => node.passed)
    if (isOver) call.db.run('UPDATE approvals SET running = 0 WHERE content = ?', content)
    log(call, content, passed ? 1 : -1, call.vars.remark)
    touch(call.server, liveEvent(call, link), call.user.idCode)
  })
  tellNext(call, content)
}
answer(codes.passNode, decide(true))
answer(codes.denyNode, decide(false))
