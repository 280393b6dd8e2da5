import type { DEvent } from '@/model/events'
import { scheduleOfEvent } from '@/model/schedules'
import { queryRows } from '@/components/lists/queryRows'
import { $utils } from '@/services'
import { AlermManage, type AlermRequest } from '@/services/alermManage'
import { Failure } from '@/services/failure'
import { oneByOne } from '@/services/oneByOne'
import { ownMoments } from '@/services/teamClock'
import type { CallParams } from '@/services/params'
import {
  firstLine,
  readSetting,
  REFUSED,
  reminderText,
  removeSetting,
  SOURCE,
  writeSetting,
  type AlermSetting,
  type TimeKind,
} from './alarmSettings'

type Event = Pick<DEvent, 'idCode'> & Partial<DEvent>

/** Start and end may have a reminder each, and both follow the event. */
const kinds: TimeKind[] = [1, 2]

/** An event's card may be loaded again before the phone has followed, which would add the entry twice. */
const inTurn = oneByOne()
async function logged<Result>(work: () => Promise<Result>): Promise<Result> {
  try {
    return await inTurn(work)
  } catch (error) {
    $utils.qnLogs.log('日程提醒出错', error)
    throw error
  }
}

async function remove(event: Event, kind: TimeKind, { alermId }: AlermSetting): Promise<AlermRequest | null> {
  const request = { alermId, alermTime: 0, alermAhead: -1 }
  if (alermId && !(await AlermManage.setSystemAlerm(request))) throw new Failure(REFUSED)
  removeSetting(event, kind)
  return alermId ? request : null
}

async function move(event: Event, kind: TimeKind, setting: AlermSetting, time: number): Promise<AlermRequest | null> {
  const { alermTime, alermId, alermAhead = 0 } = setting
  if (!alermTime) {
    removeSetting(event, kind)
    return null
  }
  if (time <= 0) return remove(event, kind, setting)
  if (time === alermTime) return null
  const request: AlermRequest = {
    alermId,
    alermTime: time,
    alermAhead,
    alermText: reminderText(time, alermAhead),
    title: firstLine(event.title),
    content: SOURCE,
    data: event,
  }
  if (!(await AlermManage.setSystemAlerm(request))) throw new Failure(REFUSED)
  const { alermText } = request
  writeSetting(event, kind, { ...setting, alermId: request.alermId, alermTime: time, alermText })
  return request
}

const stored = (event: Event) =>
  kinds.flatMap(kind => {
    const setting = readSetting(event, kind)
    return setting ? [{ kind, setting }] : []
  })

/** Brings the phone's reminders to where an event begins and ends now. Null when there was nothing to do. */
export const updateScheduleAlerm = ({
  object,
  vars,
}: CallParams<{ schedule?: object }> & { object: Event }): Promise<AlermRequest | null> =>
  logged(async () => {
    if (!vars?.schedule) throw new Failure('需要指定日程内容')
    const settings = stored(object)
    if (!settings.length) return null
    const needsTime = settings.some(({ setting }) => setting.alermTime)
    const [row] = needsTime ? await queryRows(scheduleOfEvent, { idCode: object.idCode }) : []
    const { start, end } = ownMoments(row ?? {})
    let moved: AlermRequest | null = null
    for (const { kind, setting } of settings) {
      // without an end, its reminder follows the start
      const time = ((kind === 2 && end) || start)?.valueOf() ?? 0
      moved = (await move(object, kind, setting, time)) ?? moved
    }
    return moved
  })

/** Takes an event's reminders out of the phone's calendar. Null when there were none. */
export const deleteScheduleAlerm = ({ object }: { object: Event }): Promise<AlermRequest | null> =>
  logged(async () => {
    let removed: AlermRequest | null = null
    for (const { kind, setting } of stored(object)) removed = (await remove(object, kind, setting)) ?? removed
    return removed
  })
