import { dayText } from '../../../src/model/scheduleDays'
import { ScheduleClass, type Schedule } from '../../../src/model/schedules'
import { tables } from '../../db'
import { clockOf, DAY, dayOf } from '../../days'
import { forEachAlone } from '../../failures'
import type { TeamServer } from '../../teamServer'
import { eventRow } from '../events/access'
import { aboutEvent, tell } from './notices'
import { schedulesBetween } from '../schedules/records'
import { makeOccurrence } from '../schedules/series'

/** Up to when reminders have been sent. */
tables('CREATE TABLE IF NOT EXISTS remindedUntil (time INTEGER NOT NULL)')

/** The longest time before a date at which somebody is reminded of it. */
const AHEAD = 7 * DAY
/** Nobody needs to hear later what he has missed while the server was off. */
const LATE = DAY / 24

/** "14:00", on another day "12月25日 14:00" */
function when(time: number, now: number, isWhole?: boolean) {
  const day = dayOf(time)
  const clock = new Date(clockOf(time)).toISOString().slice(11, 16)
  return [day !== dayOf(now) && dayText(day), !isWhole && clock].filter(Boolean).join(' ')
}

/** What repeats has an event of its own for the day. */
const eventOf = (server: TeamServer, { classCodes, main, scheduleContent: days = {} }: Schedule) =>
  classCodes?.includes(ScheduleClass.Repeat)
    ? makeOccurrence(server, eventRow(server, main!.idCode)!, days.startDate || days.endDate!)
    : main!.idCode

/** Reminds everybody of the dates for which he wanted it, once. */
export function sendDueReminders(server: TeamServer, now = Date.now()) {
  const { db } = server
  const last = db.get<{ time: number }>('SELECT time FROM remindedUntil')?.time ?? now
  db.transaction(() => {
    db.run('DELETE FROM remindedUntil')
    db.run('INSERT INTO remindedUntil VALUES (?)', now)
  })
  const from = Math.max(last, now - LATE)
  const users = db.all<{ user: string }>(
    'SELECT user FROM eventReminders UNION SELECT user FROM schedules WHERE remind = 1',
  )
  const remindOf = (user: string, schedule: Schedule) => {
    const { remind, state, startTime, endTime, interval = 0, title = '', creator, main } = schedule
    const time = Date.parse(startTime ?? endTime ?? '')
    const due = time + interval
    if (!remind || state || !(due > from && due <= now)) return
    tell(server, user, {
      creator: creator!.idCode,
      title: `日程提醒：${when(time, now, schedule.wholeDay)} ${title}`,
      about: [aboutEvent({ idCode: eventOf(server, schedule), title: main!.title ?? '' })],
    })
  }
  const remindUser = ({ user }: { user: string }) => {
    const schedules = schedulesBetween({ server, user: { idCode: user } }, from - DAY, now + AHEAD + 1)
    const nameOf = ({ idCode }: Schedule) => idCode
    forEachAlone(server, schedules, nameOf, schedule => remindOf(user, schedule))
  }
  forEachAlone(server, users, ({ user }) => user, remindUser)
}
