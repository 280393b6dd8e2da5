import * as codes from '@/model/attendance'
import type { ToFixEntry } from '@/model/attendance'
import type { ActionRecord } from '@/model/actions'
import { FunctionType, GroupSovf } from '@/model/constants'
import { EventClass } from '@/model/eventClasses'
import { TeamClass } from '@/model/teams'
import { answer, refuse, type Call } from '../../answers'
import { DAY, dayOf } from '../../days'
import { menu } from '../../menus'
import { groupOf, recordNow, recordOn } from './attendance'
import { workHours } from './leaves'
import type { GroupRow, RecordRow } from './tables'
import { eventReader } from '../events/eventReader'
import { addEvent } from '../events/write'
import { beginFlow, whenFlowEnds } from '../templates/flowSteps'
import { teamFor, teamsOf } from '../people/teams'

/** Older days are closed. */
const LONGEST = 30

function conclusionOf(row?: RecordRow) {
  if (!row?.clockInTime) return '全天未打卡'
  return row.clockOutTime ? '' : '未签退'
}

interface Missed {
  team: string
  /** "2026-11-18" */
  day: string
  conclusion: string
}

/** The working days that are over on which something is missing and nobody has asked for a fix, the latest first. */
function missedAt(call: Call, group: GroupRow): Missed[] {
  const { db, user } = call
  const { team, since } = group
  const rows = db.all<RecordRow & { isAsked: number }>(
    'SELECT *, fixEvent IN (SELECT idCode FROM events) AS isAsked FROM attendanceRecords WHERE team = ? AND user = ?',
    team,
    user.idCode,
  )
  const now = recordNow(call, team, group).day
  const known = new Map(rows.map(row => [row.day, row]))
  return Array.from({ length: LONGEST }, (_, ago) => dayOf(Date.now() - (ago + 1) * DAY))
    .filter(day => day >= since && day < now && !known.get(day)?.isAsked)
    .map(day => ({ team, day, conclusion: conclusionOf(known.get(day)) }))
    .filter(({ conclusion, day }) => conclusion && workHours({ db }, group, user.idCode, day))
}

function toEntry({ team, day, conclusion }: Missed): ToFixEntry {
  const [year = 0, month = 0, date = 0] = day.split('-').map(Number)
  return { tenant: { idCode: team }, conclusion, year, month: month - 1, date }
}

answer(codes.getToFixList, call =>
  teamsOf(call.server, call.user.idCode).flatMap(({ idCode }) => {
    const group = groupOf(call, idCode)
    return group ? missedAt(call, group).map(toEntry) : []
  }),
)

/** The request goes to whoever made the workspace. */
answer(codes.fixRecord, call => {
  const { server, db, user } = call
  const { tenant, year, month, date } = call.object as Partial<ToFixEntry>
  const { team } = teamFor(call, tenant?.idCode)
  const group = groupOf(call, team.idCode)
  const missed = (group ? missedAt(call, group) : []).find(one => {
    const entry = toEntry(one)
    return entry.year === year && entry.month === month && entry.date === date
  })
  if (!missed) refuse('这一天不需要补卡', 'attendance.nothingToFix')
  const event = db.transaction(() => {
    const row = addEvent(server, {
      purpose: EventClass.FlowTask,
      title: `补卡申请 ${missed.day}`,
      creator: user.idCode,
      tenant: team.idCode,
      more: { text: `考勤结论：${missed.conclusion}` },
    })
    beginFlow(server, row, [[team.creator]])
    const { idCode } = recordOn(call, team.idCode, missed.day)
    db.run('UPDATE attendanceRecords SET fixEvent = ? WHERE idCode = ?', row.idCode, idCode)
    return row
  })
  return eventReader(call).self(event)
})

/** What was missing counts as the working day has it. Who gave up his request may ask again. */
whenFlowEnds((server, { idCode }, isAgreed) => {
  const { db } = server
  const record = db.get<RecordRow & GroupRow>(
    'SELECT * FROM attendanceRecords JOIN attendanceGroups USING (team) WHERE fixEvent = ?',
    idCode,
  )
  if (!record) return
  const hours = workHours(server, record, record.user, record.day)
  if (isAgreed && hours)
    db.run(
      `UPDATE attendanceRecords SET clockInTime = ifnull(clockInTime, ?), clockOutTime = ifnull(clockOutTime, ?)
       WHERE idCode = ?`,
      hours.from,
      hours.to,
      record.idCode,
    )
  else db.run('UPDATE attendanceRecords SET fixEvent = NULL WHERE idCode = ?', record.idCode)
})

const fixing: ActionRecord = {
  functionCode: 'apps/common/gotoPage',
  functionType: FunctionType.Client,
  name: '补卡',
  defaultParameters: { view: { viewPath: 'attendance/pages/FrmToFix' } },
}

/** What a company offers beside its clock. */
menu({ group: GroupSovf.menu, tag: TeamClass.Company }, call => {
  const group = groupOf(call, call.object.idCode ?? '')
  if (!group) return []
  const asking: ActionRecord = {
    functionCode: 'apps/attendance/askForLeave',
    functionType: FunctionType.Client,
    name: '请假',
    defaultParameters: { tenant: { idCode: group.team } },
  }
  return [fixing, ...(group.leaveTemplate ? [asking] : [])]
})
