import * as codes from '@/model/attendance'
import type { AttendanceOffice, AttendanceRecord, ClockVars } from '@/model/attendance'
import { newIdCode } from '@/model/objects'
import { answer, refuse, type Call } from '../../answers'
import { DAY, dayOf, startOfDay } from '../../days'
import { MINUTE, workHours } from './leaves'
import type { GroupRow, RecordRow } from './tables'
import { iso } from '../events/records'
import { teamFor, teamsOf } from '../people/teams'

const RECORD = 'kelbo.attendance.AttendanceRecord'

/** Whoever is still there after midnight hasn't come for the next day. */
const EARLIEST = 4 * 60 * 60_000

type Caller = Pick<Call, 'db' | 'user'>

/** The caller's attendance at a workspace; none for whoever needn't clock in there. */
export const groupOf = ({ db, user }: Caller, team: string) =>
  db.get<GroupRow>(
    `SELECT attendanceGroups.*, autoClock FROM attendanceGroups JOIN attendanceMembers USING (team)
     WHERE team = ? AND user = ?`,
    team,
    user.idCode,
  )

const officesOf = ({ db }: Caller, team: string) =>
  db.all<AttendanceOffice>('SELECT name, latitude, longitude, radius FROM attendanceOffices WHERE team = ?', team)

/** Made when it is first asked for. */
export function recordOn({ db, user }: Caller, team: string, day: string): RecordRow {
  db.insert('attendanceRecords', { idCode: newIdCode(RECORD), team, user: user.idCode, day }, 'ignore')
  return db.get('SELECT * FROM attendanceRecords WHERE team = ? AND user = ? AND day = ?', team, user.idCode, day)!
}

/**
 * The day that the caller is at. Who works past midnight is still at the one before, until people come for the next, and
 * finds there when he left.
 */
export function recordNow(caller: Caller, team: string, group = groupOf(caller, team)): RecordRow {
  const now = Date.now()
  const record = recordOn(caller, team, dayOf(now))
  const midnight = startOfDay(record.day)
  if (!group || record.clockInTime !== null || now >= midnight + group.startsAt * MINUTE - EARLIEST) return record
  const worked = caller.db.get<RecordRow>(
    `SELECT * FROM attendanceRecords WHERE team = ? AND user = ? AND day = ? AND clockInTime IS NOT NULL
       AND ifnull(clockOutTime >= ?, 1)`,
    team,
    caller.user.idCode,
    dayOf(now - DAY),
    midnight,
  )
  return worked ?? record
}

const timeOf = (time: number | null) => (time === null ? null : iso(time))

function today(caller: Caller, team: string): AttendanceRecord {
  const now = Date.now()
  const group = groupOf(caller, team)
  const { idCode, day, clockInTime, clockOutTime } = recordNow(caller, team, group)
  const [isClockIn, isClockOut] = [clockInTime !== null, clockOutTime !== null]
  const canClockIn = !!group && !isClockIn
  const canClockOut = !!group && isClockIn && !isClockOut
  // whoever comes on a free day clocks for himself
  const hours = group?.autoClock ? workHours(caller, group, caller.user.idCode, day) : undefined
  return {
    idCode,
    classCodes: [RECORD],
    nowOnServer: iso(now),
    isClockIn,
    clockInTime: timeOf(clockInTime),
    isClockOut,
    clockOutTime: timeOf(clockOutTime),
    canClockIn,
    canClockOut,
    autoClockIn: canClockIn && !!hours && now >= hours.from - EARLIEST && now < hours.to,
    autoClockOut: canClockOut && !!hours && now >= hours.to,
    groupMember: group && { memberOf: { offices: officesOf(caller, team) } },
  }
}

answer(codes.getRecord, call => today(call, teamFor(call, call.vars._tenant?.idCode).team.idCode))

answer(codes.getMyRecords, call => {
  const only = call.vars._tenant?.idCode
  return teamsOf(call.server, call.user.idCode)
    .filter(({ idCode }) => (!only || idCode === only) && groupOf(call, idCode))
    .map(({ idCode }) => today(call, idCode))
})

/** Within an office's range, or with a reason. What the phone says about either counts for nothing. */
function checkPlace(caller: Caller, team: string, { isOutside, remark, latitude, longitude }: ClockVars) {
  // the phone's answer may hold anything
  if (!Number.isFinite(latitude) || !Number.isFinite(longitude))
    refuse('没有位置信息，无法打卡', 'attendance.noPosition')
  const position = { latitude, longitude }
  if (isOutside) {
    if (!remark) refuse('请输入情况说明', 'attendance.noRemark')
    return { ...position, isOutside: true, remark: String(remark) }
  }
  if (!officesOf(caller, team).some(office => codes.isInRange(office, position)))
    refuse('不在考勤范围内', 'attendance.outOfRange')
  return { ...position, isOutside: false }
}

function recordToClock(call: Call<ClockVars>): RecordRow {
  const row = call.db.get<RecordRow>(
    'SELECT * FROM attendanceRecords WHERE idCode = ? AND user = ?',
    call.vars.object?.idCode ?? '',
    call.user.idCode,
  )
  if (!row) refuse('考勤记录不存在', 'attendance.notFound')
  const group = groupOf(call, teamFor(call, row.team).team.idCode)
  if (!group) refuse('不需要考勤打卡', 'attendance.notNeeded')
  if (row.idCode !== recordNow(call, row.team, group).idCode) refuse('考勤日期已过，请重新打卡', 'attendance.outdated')
  return row
}

answer(codes.clockIn, call => {
  const row = recordToClock(call)
  if (row.clockInTime !== null) refuse('今天已经签到', 'attendance.done')
  const place = JSON.stringify(checkPlace(call, row.team, call.vars))
  call.db.run(
    'UPDATE attendanceRecords SET clockInTime = ?, clockIn = ? WHERE idCode = ?',
    Date.now(),
    place,
    row.idCode,
  )
})

answer(codes.clockOut, call => {
  const row = recordToClock(call)
  if (row.clockInTime === null) refuse('今天还没有签到', 'attendance.notIn')
  if (row.clockOutTime !== null) refuse('今天已经签退', 'attendance.done')
  const place = JSON.stringify(checkPlace(call, row.team, call.vars))
  call.db.run(
    'UPDATE attendanceRecords SET clockOutTime = ?, clockOut = ? WHERE idCode = ?',
    Date.now(),
    place,
    row.idCode,
  )
})

answer(codes.getAttendanceGroup, call => {
  const { team } = teamFor(call, call.vars.tenant?.idCode)
  const leaveTemplate = groupOf(call, team.idCode)?.leaveTemplate
  return { leaveTemplateInfo: leaveTemplate ? { idCode: leaveTemplate } : null }
})
