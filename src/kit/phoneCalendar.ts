import { showNotice } from './notice'
import { onPhone, phoneSystem } from './phone'
import { randomId } from './randomId'
import { storage } from './storage'
import { needTap } from './tap'

export interface CalendarEntry {
  title: string
  notes: string
  /** milliseconds */
  time: number
  /** minutes from the reminder to the time */
  ahead: number
}

const HALF_HOUR = 30 * 60_000
/** The module, not the plugin: that answers to `then` as to every other name, so a promise of it would never end. */
const plugin = () => import('@ebarooni/capacitor-calendar')

const onDevice = {
  async add({ title, notes, time, ahead }: CalendarEntry): Promise<string> {
    const { CapacitorCalendar } = await plugin()
    if ((await CapacitorCalendar.requestFullCalendarAccess()).result !== 'granted') throw new Error('refused')
    // Android counts the minutes before the entry, the other system those after it
    const alert = phoneSystem === 'ios' ? -ahead : ahead
    const entry = { title, description: notes, startDate: time, endDate: time + HALF_HOUR, alerts: [alert] }
    return (await CapacitorCalendar.createEvent(entry)).id
  },
  async remove(id: string) {
    const { CalendarPermissionScope, CapacitorCalendar } = await plugin()
    try {
      await CapacitorCalendar.deleteEvent({ id })
    } catch (error) {
      // where it may delete, the owner has deleted the entry himself
      const { result } = await CapacitorCalendar.checkPermission({ scope: CalendarPermissionScope.WRITE_CALENDAR })
      if (result !== 'granted') throw error
    }
  },
}

/** A browser has no calendar: its entries lie here, and it shows a notification while the app is open. */
const KEY = 'calendar.entries'
type Kept = Record<string, CalendarEntry>
const kept = () => storage.get<Kept>(KEY) ?? {}
const inBrowser = {
  async add(entry: CalendarEntry): Promise<string> {
    if (!('Notification' in globalThis)) throw new Error('refused')
    if (Notification.permission === 'default') await needTap('提醒会以通知的形式显示', '允许通知')
    if ((await Notification.requestPermission()) !== 'granted') throw new Error('refused')
    const id = randomId()
    storage.set(KEY, { ...kept(), [id]: entry })
    return id
  },
  async remove(id: string) {
    const entries = kept()
    delete entries[id]
    storage.set(KEY, entries)
  },
}

export const phoneCalendar = {
  /** Answers the entry's id; rejects when the user or the phone refuses. */
  ...(onPhone ? onDevice : inBrowser),

  /** On a phone the entries are the owner's own; a browser may be somebody else's next. */
  forget() {
    if (!onPhone) storage.remove(KEY)
    return !onPhone
  },

  /** Shows what is due. Other tabs have their own look, so an entry goes before it is shown. */
  remindNow(now = Date.now()) {
    for (const [id, { title, notes, time, ahead }] of Object.entries(kept())) {
      if (time - ahead * 60_000 > now) continue
      void inBrowser.remove(id)
      if (now - time < HALF_HOUR)
        // one that couldn't be shown has its next chance with the next look
        showNotice(title, notes).catch(() => storage.set(KEY, { ...kept(), [id]: { title, notes, time, ahead } }))
    }
  },
}
