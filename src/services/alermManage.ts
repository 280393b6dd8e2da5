import { dispatch } from '@/apps/actions'
import { permissions } from '@/kit/permissions'
import { onPhone } from '@/kit/phone'
import { phoneCalendar } from '@/kit/phoneCalendar'
import { DC } from './dc'
import { qnLogs } from './logs'

export interface AlermRequest {
  /** the entry to replace or remove; a new one's id is written here */
  alermId?: string
  alermTime: number
  /** 1: of the start, 2: of the end */
  timeKind?: 1 | 2
  /** minutes; -1 removes the entry */
  alermAhead: number
  alermText?: string
  title?: string
  content?: string
  data?: unknown
}

const CALENDAR = ['android.permission.READ_CALENDAR', 'android.permission.WRITE_CALENDAR']

/** Reminders in the phone's own calendar. */
export const AlermManage = {
  /** Whether an entry can follow its event without a question to the user. A browser refuses without one. */
  isSilent: async () =>
    onPhone
      ? (await permissions.state('calendar')) === 'granted'
      : 'Notification' in globalThis && Notification.permission !== 'default',

  /** False when the calendar can't be written. */
  async setSystemAlerm(request: AlermRequest): Promise<boolean> {
    const { alermId, alermTime: time, alermAhead: ahead, title = '', content: notes = '' } = request
    try {
      if (ahead >= 0 && (await dispatch('apps/common/requestPermissions', CALENDAR)) !== 1) return false
      // the new entry first: a refusal must leave the old one
      if (ahead >= 0) request.alermId = await phoneCalendar.add({ title, notes, time, ahead }, DC.getSubject().idCode)
      if (alermId) await phoneCalendar.remove(alermId)
      return true
    } catch (error) {
      qnLogs.log('设置提醒出错', error)
      return false
    }
  },
}
