import { EventClass } from '@/model/eventClasses'
import type { Call } from '../../answers'
import { userRow } from '../../users'
import { notify } from '../chat/notices'
import { eventRow } from '../events/access'
import { managerOf } from '../events/owners'
import { approvalOf, currentNode, hasAccount, nodesOf, sees } from './approvalRecords'
import type { ApprovalRow } from './approvalTables'

type Caller = Pick<Call, 'server' | 'user'>

export const log = ({ server, user }: Caller, content: string, actionType: number, remark: unknown) =>
  server.db.run(
    'INSERT INTO approveLogs VALUES (?, ?, ?, ?, ?)',
    content,
    actionType,
    user.idCode,
    String(remark ?? ''),
    Date.now(),
  )

/** A tap on what he is told opens the request. */
function tell({ server, user }: Caller, { snapshot }: ApprovalRow, receiver: string, text: string) {
  const { title } = eventRow(server, snapshot)!
  const about = [{ idCode: snapshot, classCodes: [EventClass.Event, EventClass.Snapshot], title }]
  notify(server, receiver, { creator: user.idCode, title: `${text}：${title}`, about })
}

/** Whoever has to do something now hears of it. */
export function tellNext(caller: Caller, content: string) {
  const [approval, nodes] = [approvalOf(caller, content)!, nodesOf(caller, content)]
  const next = currentNode(approval, nodes)
  if (next && !hasAccount(caller, next.user)) return returnFrom(caller.server, next.user, content)
  const done = nodes.every(({ passed }) => passed) ? '审批已通过' : '审批被退回'
  tell(caller, approval, next?.user ?? approval.applicant, next ? '请审批' : done)
}

/** Nothing is passed because somebody has left: the applicant names somebody else, at the latest when it is his turn. */
function returnFrom(server: Call['server'], user: string, content: string) {
  const approval = approvalOf({ server, user: { idCode: user } }, content)!
  const gone = { server, user: { idCode: user } }
  if (currentNode(approval, nodesOf(gone, content))?.user === user) {
    server.db.run('UPDATE approvals SET running = 0 WHERE content = ?', content)
    log(gone, content, -1, '审批人已注销账号')
  }
  tell(gone, approval, approval.applicant, `${userRow(server, user)?.name}已注销账号，请更换审批人`)
}

/** What waits for somebody without an account any more goes back, and what he asked for to whoever manages the event. */
export function endApprovals(server: Call['server'], user: string) {
  const { db } = server
  const gone = { server, user: { idCode: user } }
  const asked = db.all<ApprovalRow & { event: string }>(
    `SELECT approvals.*, event FROM approvals JOIN contentLinks USING (content) WHERE applicant = ? AND sendTime IS NOT NULL
     AND (running OR 1 <> (SELECT actionType FROM approveLogs WHERE content = approvals.content ORDER BY rowid DESC LIMIT 1))`,
    user,
  )
  for (const approval of asked) {
    const heir = managerOf(server, eventRow(server, approval.event)!)
    if (!heir) continue
    db.run('UPDATE approvals SET applicant = ? WHERE content = ?', heir, approval.content)
    tell(gone, approval, heir, '由您接管申请')
  }
  const waiting = db.all<{ content: string }>(
    'SELECT DISTINCT content FROM approveNodes JOIN approvals USING (content) WHERE user = ? AND passed IS NULL AND running = 1',
    user,
  )
  for (const { content } of waiting) returnFrom(server, user, content)
}

/** The requests that wait for somebody, now or later. */
export const awaiting = (caller: Caller) =>
  caller.server.db
    .all<{ content: string }>(
      'SELECT DISTINCT content FROM approveNodes JOIN approvals USING (content) WHERE user = ? AND passed IS NULL AND running = 1',
      caller.user.idCode,
    )
    .filter(({ content }) => sees(caller, content))
