import { bff } from './codes'
import type { DEvent } from './events'
import type { ObjectRecord } from './objects'

/** In degrees, in the frame of the positions that phones tell. */
export interface Place {
  latitude: number
  longitude: number
}

/** Where members clock in: within `radius` metres of its centre. */
export interface AttendanceOffice extends Place {
  name?: string
  radius: number
}

/** One member's day at one workspace. */
export interface AttendanceRecord extends ObjectRecord {
  /** the server's clock when the record was read */
  nowOnServer: string
  isClockIn: boolean
  clockInTime?: string | null
  isClockOut: boolean
  clockOutTime?: string | null
  canClockIn: boolean
  canClockOut: boolean
  /** the app clocks the member by itself once he is near an office */
  autoClockIn?: boolean
  autoClockOut?: boolean
  /** absent when the member needs no attendance */
  groupMember?: { memberOf: { offices: AttendanceOffice[] } }
}

type OfWorkspace = { _tenant?: { idCode: string } }

export interface ClockVars extends Place, OfWorkspace {
  object: { idCode: string }
  isOutside: boolean
  /** why, when outside */
  remark?: string
}

export const getRecord = bff<OfWorkspace, AttendanceRecord>('kelbo.config.attendance.bff.record.get')
export const clockIn = bff<ClockVars>('kelbo.config.attendance.bff.record.clockIn')
export const clockOut = bff<ClockVars>('kelbo.config.attendance.bff.record.clockOut')
/** Today's record of each workspace. */
export const getMyRecords = bff<OfWorkspace, AttendanceRecord[]>('kelbo.config.attendance.bff.record.getMine')
export const getAttendanceGroup = bff<
  { tenant: { idCode: string } },
  { leaveTemplateInfo?: { idCode: string } | null }
>('kelbo.config.attendance.bff.group.get')

/** A day on which something is missing. */
export interface ToFixEntry {
  tenant: { idCode: string }
  conclusion: string
  year: number
  /** 0 for January */
  month: number
  date: number
}

export const getToFixList = bff<void, ToFixEntry[]>('kelbo.config.attendance.bff.record.getToFixList')
/** `object` is the entry; the answer is the request, an event. */
export const fixRecord = bff<void, DEvent>('kelbo.config.attendance.bff.record.fix')

const EARTH_RADIUS = 6_371_000
const radians = (degrees: number) => (degrees * Math.PI) / 180

/** In metres, by the haversine formula. */
export function getDistances(latitude1: number, longitude1: number, latitude2: number, longitude2: number): number {
  const byLatitude = Math.sin(radians(latitude2 - latitude1) / 2) ** 2
  const byLongitude = Math.sin(radians(longitude2 - longitude1) / 2) ** 2
  const a = byLatitude + byLongitude * Math.cos(radians(latitude1)) * Math.cos(radians(latitude2))
  return 2 * EARTH_RADIUS * Math.atan2(Math.sqrt(a), Math.sqrt(1 - a))
}

const distance = (a: Place, b: Place) => getDistances(a.latitude, a.longitude, b.latitude, b.longitude)

/** Of several at the same distance the first; without a position the first of all. */
export function getLastestOffice(offices: AttendanceOffice[], position?: Place | null): AttendanceOffice | null {
  const [first, ...others] = offices
  if (!first || !position) return first ?? null
  return others.reduce(
    (nearest, office) => (distance(office, position) < distance(nearest, position) ? office : nearest),
    first,
  )
}

export const isInRange = (office?: AttendanceOffice | null, position?: Place | null) =>
  !!office && !!position && distance(office, position) <= office.radius
