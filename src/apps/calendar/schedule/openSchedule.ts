import type { PageHandle } from '@/kit/pages'
import { toast } from '@/kit/voices'
import { EventClass } from '@/model/eventClasses'
import type { Schedule } from '@/model/schedules'
import { $utils } from '@/services'
import { isRefusal, showFailure } from '@/services/failure'
import { occurrenceOf } from './occurrence'

const { DC, isClass, qnLogs, uiService } = $utils
const BUSY = '请稍后再试'

/**
 * Opens what a schedule of this day is about. One that repeats opens as a whole when the server can't be asked for the day
 * alone; a day that a colleague has deleted leaves the list.
 */
export async function openSchedule(sender: PageHandle, schedule: Schedule, day: string, changed?: () => unknown) {
  let found = schedule
  try {
    found = await occurrenceOf(schedule, day)
  } catch (error) {
    qnLogs.log('打开重复日程出错', error)
    if (isRefusal(error)) {
      showFailure(error)
      return void changed?.()
    }
    toast(BUSY)
  }
  const { main, ...itself } = found
  const object = main && isClass(main, EventClass.Snapshot) ? main.source : (main ?? itself)
  const configure = { group: DC.GroupSovv.detailPage, ...(changed && { events: { objectChanged: changed } }) }
  try {
    await uiService.enterField(configure, { sender, object })
  } catch (error) {
    qnLogs.log('打开日程出错', error)
    toast(BUSY)
  }
}
