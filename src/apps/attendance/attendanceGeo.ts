import { locator, type Position } from '@/kit/location'
import {
  getDistances,
  getLastestOffice,
  isInRange,
  type AttendanceOffice,
  type AttendanceRecord,
  type Place,
} from '@/model/attendance'

/** what the phone calls the permission to be located */
export const LOCATION = 'android.permission.ACCESS_FINE_LOCATION'

export interface ClockTime {
  description: string
  clickTime: string | null
  visible: boolean
}

/** What the clock button offers. */
export interface ClockOperation {
  description: string
  disabled: boolean
  kind?: 'in' | 'out'
  title?: string
  /** clocked away from the offices, with a reason */
  isOfficeOut?: boolean
}

const clockTime = (isDone: boolean | undefined, description: string, time: string | null = null): ClockTime =>
  isDone ? { description, clickTime: time, visible: true } : { description: '', clickTime: null, visible: false }

/** How far the server's clock is ahead of this one, in milliseconds. */
let DiffTime = NaN

/** Everything about clocking in that can be decided without the server. */
export const AttendanceGeo = {
  getDistances,
  getLastestOffice,
  isInRange,
  getLocationSync: () => locator.locate(),

  fixAsServerDate(local: Date, server?: string | Date | null) {
    DiffTime = (server && new Date(server).getTime() - local.getTime()) || 0
  },
  /** Invalid until the server's time is known. */
  serverNow: () => new Date(Date.now() + DiffTime),

  getClickInInfo: (record?: AttendanceRecord | null) => clockTime(record?.isClockIn, '上班签到', record?.clockInTime),
  getClickOutInfo: (record?: AttendanceRecord | null) =>
    clockTime(record?.isClockOut, '下班签退', record?.clockOutTime),

  /** The first that holds decides. Clocking out goes before clocking in when the server allows both. */
  getOperInfo(
    record: AttendanceRecord | null | undefined,
    position: Place | null | undefined,
    office: AttendanceOffice | null | undefined,
    checksRange: boolean,
  ): ClockOperation {
    if (!record?.groupMember) return { description: '不需要考勤打卡', disabled: true }
    if (checksRange && office && position && !isInRange(office, position))
      return { description: '不在考勤范围内', disabled: true, kind: 'in', isOfficeOut: false }
    const isOfficeOut = !checksRange
    if (record.canClockOut) return { description: '等待签退', disabled: false, kind: 'out', title: '签退', isOfficeOut }
    if (record.canClockIn) return { description: '等待签到', disabled: false, kind: 'in', title: '签到', isOfficeOut }
    return { description: '考勤', disabled: true, kind: 'in', isOfficeOut }
  },

  getMapUrl(position: Position | null, center: Place | null, offices: AttendanceOffice[]): string {
    const data = encodeURIComponent(JSON.stringify({ center, position, offices }))
    return new URL(`static/location/map.html?data=${data}`, document.baseURI).href
  },
}
