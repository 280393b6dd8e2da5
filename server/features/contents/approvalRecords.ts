import type { ApproveContent, ApproveNode } from '@/model/approvals'
import type { UserRecord } from '@/model/objects'
import type { Call } from '../../answers'
import { userRow } from '../../users'
import type { ApprovalRow, LogRow, NodeRow } from './approvalTables'
import { eventRow, Role, roleIn } from '../events/access'
import { seesContent } from '../events/links'
import { iso } from '../events/records'
import { snapshotRecord } from '../events/snapshots'
import type { ContentRow } from '../events/tables'

type Caller = Pick<Call, 'server' | 'user'>

function personOf({ server }: Caller, idCode: string): UserRecord | undefined {
  const row = userRow(server, idCode)
  return row && { idCode, name: row.name, avatar: row.avatar }
}

/** The content in a snapshot only stands for the one that the request was made in. */
export const keyOf = ({ content, data }: ContentRow) => (JSON.parse(data) as { of?: string }).of ?? content

/** The words that a template gives to the requests made from it. */
export const preparedRemark = ({ data }: ContentRow) => (JSON.parse(data) as { sendRemark?: string }).sendRemark ?? ''

export const approvalOf = ({ server: { db } }: Pick<Call, 'server'>, content: string) =>
  db.get<ApprovalRow>('SELECT * FROM approvals WHERE content = ?', content)

export const nodesOf = ({ server: { db } }: Caller, content: string) =>
  db.all<NodeRow>('SELECT * FROM approveNodes WHERE content = ? ORDER BY position, rowid', content)

/** Whose turn it is. */
export const currentNode = (approval: ApprovalRow | undefined, nodes: NodeRow[]) =>
  approval?.running ? nodes.find(({ passed }) => passed === null) : undefined

/** The event that a request is about, also for its content in the snapshot. */
export const liveEvent = ({ server }: Pick<Call, 'server'>, link: ContentRow) =>
  eventRow(
    server,
    server.db.get<ContentRow>('SELECT event FROM contentLinks WHERE content = ?', keyOf(link))?.event ?? link.event,
  )!

export const hasAccount = ({ server }: Pick<Call, 'server'>, user: string) => !!userRow(server, user)?.registered

/** Why somebody can't answer a request. */
export function obstacleOf({ server }: Pick<Call, 'server'>, content: string, user: string) {
  if (!hasAccount({ server }, user)) return '已注销账号'
  return seesContent({ server, user: { idCode: user } }, content) ? undefined : '看不到此内容'
}

/**
 * no request yet   members of the event prepare the approvers
 * set up           whoever set it up writes the remark, chooses approvers and starts
 * running          the approver whose turn it is passes it or sends it back to the applicant, who may only replace
 *                  those who have left the event
 * all passed       it stands
 */
export function approvalFor(caller: Caller, link: ContentRow): ApproveContent {
  const { server, user } = caller
  const content = keyOf(link)
  const [approval, nodes] = [approvalOf(caller, content), nodesOf(caller, content)]
  const current = currentNode(approval, nodes)
  const logs = server.db.all<LogRow>('SELECT * FROM approveLogs WHERE content = ? ORDER BY rowid', content)
  // without whoever sent it back, the others' consent alone doesn't make it pass
  const isDecided = nodes.length > 0 && nodes.every(({ passed }) => passed) && logs.at(-1)?.actionType === 1
  const isHeld = !!approval?.running || isDecided
  const isLive = keyOf(link) === link.content
  const mayPrepare = isLive && !approval && !link.locked && roleIn(caller, eventRow(server, link.event)!) >= Role.member
  const isMine = approval?.applicant === user.idCode
  const isApplicant = isMine && !isHeld
  const event = liveEvent(caller, link)
  const toNode = (node: NodeRow, n: number): ApproveNode => {
    const obstacle = approval && !node.passed ? obstacleOf(caller, content, node.user) : undefined
    // what is only hidden from him for now may be shown to him again
    const isGone = !!obstacle && (isApplicant || roleIn({ server, user: { idCode: node.user } }, event) === Role.none)
    return {
      idCode: node.idCode,
      index: n + 1,
      user: personOf(caller, node.user),
      state: node === current ? 0 : node.passed === null ? -1 : 1,
      passed: !!node.passed,
      ...(obstacle && { obstacle, canReplace: isMine && isGone }),
    }
  }
  return {
    idCode: link.content,
    approve: approval && snapshotRecord(approval.snapshot),
    approveNodes: nodes.map(toNode),
    approveLogs: logs.map(({ user: who, time, actionType, remark }) => ({
      actionType,
      remark,
      user: personOf(caller, who),
      approveTime: iso(time),
    })),
    sendRemark: approval?.remark ?? preparedRemark(link),
    // another one may have taken it over since
    sender: approval?.sendTime
      ? personOf(caller, logs.filter(({ actionType }) => !actionType).at(-1)?.user ?? approval.applicant)
      : undefined,
    sendTime: approval?.sendTime ? iso(approval.sendTime) : undefined,
    readonly: isHeld,
    canSet: mayPrepare || isApplicant,
    canStart: isApplicant,
    canApprove: current?.user === user.idCode,
  }
}
