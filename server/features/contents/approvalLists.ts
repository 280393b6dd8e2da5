import { GroupSovf } from '@/model/constants'
import { approvedList, approvingList, myApprovals, type ApprovalEntry } from '@/model/approvals'
import { EventClass } from '@/model/eventClasses'
import { answer, type Call } from '../../answers'
import { clientAction, MenuGroup, menu } from '../../menus'
import { pageOf } from '../../paging'
import type { ApprovalRow } from './approvalTables'
import { eventRow, eventRows } from '../events/access'
import { seesContent } from '../events/links'
import { iso } from '../events/records'
import { snapshotRecord } from '../events/snapshots'

type Listed = ApprovalRow & {
  event: string
  title: string
  eventTitle: string
  rootTitle: string | null
  time?: number
}

const LISTED = `SELECT approvals.*, contentLinks.event, contentLinks.title, events.title AS eventTitle,
    (SELECT title FROM events AS roots WHERE roots.idCode = events.root) AS rootTitle`
const FROM = `FROM approvals JOIN contentLinks ON contentLinks.content = approvals.content
  JOIN events ON events.idCode = contentLinks.event`

const toEntry = (row: Listed): ApprovalEntry => ({
  idCode: row.content,
  _devent: {
    idCode: row.event,
    classCodes: [EventClass.Event],
    title: row.eventTitle,
    ...(row.rootTitle !== null && { root: { title: row.rootTitle } }),
  },
  _title: row.title,
  approve: snapshotRecord(row.snapshot),
  approveTime: row.time ? iso(row.time) : undefined,
  sendTime: row.sendTime ? iso(row.sendTime) : undefined,
})

/** Whoever can't open the event any more finds the name that he decided on, and not what has become of it. */
const asDecided = ({ server }: Pick<Call, 'server'>, row: Listed): Listed => ({
  ...row,
  eventTitle: eventRow(server, row.snapshot)!.title,
  rootTitle: null,
})

/** What waits for the user: of each running request the first node that isn't decided counts. */
export function waitingApprovals(call: Pick<Call, 'server' | 'db' | 'user'>): ApprovalEntry[] {
  const waiting = call.db.all<Listed>(
    `${LISTED} ${FROM} WHERE running = 1 AND ? = (SELECT user FROM approveNodes
       WHERE approveNodes.content = approvals.content AND passed IS NULL ORDER BY position, rowid LIMIT 1)
     ORDER BY sendTime DESC`,
    call.user.idCode,
  )
  eventRows(
    call.server,
    waiting.map(({ event }) => event),
  )
  // whoever can't see it any more can't decide on it either
  return waiting.filter(({ content }) => seesContent(call, content)).map(toEntry)
}
answer(approvingList, waitingApprovals)

const asked = ({ vars }: Call<{ offset: number; limit: number }>) => pageOf({ from: vars.offset, size: vars.limit })

answer(approvedList, call =>
  call.db
    .all<Listed>(
      `${LISTED}, max(approveLogs.time) AS time ${FROM} JOIN approveLogs ON approveLogs.content = approvals.content
       WHERE approveLogs.user = ? AND actionType <> 0 AND NOT byItself GROUP BY approvals.content ORDER BY time DESC LIMIT ? OFFSET ?`,
      call.user.idCode,
      ...asked(call),
    )
    .map(row => (seesContent(call, row.content) ? toEntry(row) : toEntry(asDecided(call, row)))),
)

answer(myApprovals, call =>
  call.db
    .all<Listed>(
      `${LISTED} ${FROM} WHERE applicant = ? AND sendTime IS NOT NULL ORDER BY sendTime DESC LIMIT ? OFFSET ?`,
      call.user.idCode,
      ...asked(call),
    )
    .map(row => (seesContent(call, row.content) ? toEntry(row) : toEntry(asDecided(call, row)))),
)

const browsing = clientAction('apps/common/gotoPage', '我的审批', 'ea09', 80, {
  defaultParameters: { view: { viewPath: 'audit/dialogs/DlgApprovingList' } },
  clientOptions: { menuGroup: MenuGroup.look, noChange: true },
})
// somebody's own record of an event is asked too, for the same menu
menu({ group: GroupSovf.menu, tag: EventClass.Event }, ({ server, object }) =>
  eventRow(server, object.idCode) ? [browsing] : [],
)
