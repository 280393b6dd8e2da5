import { APPROVAL } from '@/model/approvals'
import { once } from '../../upgrades'
import { agreements } from '../events/agreements'
import { usualTitle } from '../events/kinds'
import { whenOut } from '../events/leaving'
import { treeOf, whenMoved } from '../events/places'
import { currentNode, nodesOf } from './approvalRecords'
import { endApprovals, settleApprovals } from './approvalSteps'
import type { ApprovalRow } from './approvalTables'

once('requests of whoever had left', server => settleApprovals(server))
whenOut((server, { user, isOut }) => endApprovals(server, [user], isOut))
whenMoved(settleApprovals)

agreements((server, { events, content, by }) => {
  const running = server.db.all<ApprovalRow & { title: string }>(
    `SELECT approvals.*, events.title FROM approvals CROSS JOIN contentLinks USING (content)
       CROSS JOIN events ON events.idCode = contentLinks.event
     WHERE running AND (content = ? OR event IN ${treeOf('?')})`,
    content ?? '',
    JSON.stringify(events),
  )
  return running.map(approval => {
    const next = currentNode(approval, nodesOf({ server, user: { idCode: by } }, approval.content))
    const people = [approval.applicant, ...(next ? [next.user] : [])]
    return { idCode: approval.content, name: usualTitle(APPROVAL), title: approval.title, people }
  })
})
