import { dispatch } from '@/apps/actions'
import { navigateTo } from '@/kit/pages'
import { permissions } from '@/kit/permissions'
import { toast } from '@/kit/voices'
import { getMyRecords, type AttendanceRecord, type Place } from '@/model/attendance'
import { $utils } from '@/services'
import { silently } from '@/services/gateway'
import type { CallParams } from '@/services/params'
import { AttendanceGeo, LOCATION } from './attendanceGeo'
import { clockIn, clockOut } from './clocking'

const { qnLogs, uiService } = $utils

const officesOf = ({ groupMember }: AttendanceRecord) => groupMember?.memberOf.offices ?? []

async function clockByItself(record: AttendanceRecord, { latitude, longitude }: Place) {
  const vars = { object: { idCode: record.idCode }, isOutside: false, latitude, longitude }
  if (!record.autoClockIn) {
    await clockOut({ vars })
    return toast('已为您快速签退！', { duration: 3000 })
  }
  await clockIn({ vars })
  const body = { type: 'success', message: '已为您快速签到！', duration: 10_000 }
  await navigateTo({ url: '/pages/apps/attendance/dialogs/DlgPrompt', options: { body } })
}

/** Clocks the member wherever he wants that and is near an office. He is asked for his place only then. */
export async function quickClock(params: CallParams<{ _tenant?: { idCode: string } }> = {}): Promise<void> {
  try {
    const ask = () => uiService.executeBffAction(getMyRecords, { ...params, vars: params.vars ?? {} })
    const { result } = await silently(ask)
    const [first] = result
    if (first) AttendanceGeo.fixAsServerDate(new Date(), first.nowOnServer)
    const due = result.filter(one => (one.autoClockIn || one.autoClockOut) && officesOf(one).length)
    // who has refused isn't sent to the settings each time he comes back to the app
    if (!due.length || (await permissions.state('geolocation')) === 'denied') return
    if ((await dispatch('apps/common/requestPermissions', [LOCATION])) !== 1) return
    const position = await AttendanceGeo.getLocationSync()
    for (const record of due) {
      const office = AttendanceGeo.getLastestOffice(officesOf(record), position)
      if (!AttendanceGeo.isInRange(office, position)) continue
      await clockByItself(record, position).catch(error => qnLogs.log('快速打卡出错', error))
    }
  } catch (error) {
    qnLogs.log('快速打卡出错', error)
  }
}
