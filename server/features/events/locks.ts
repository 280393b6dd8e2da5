import { ContentClass, EventClass } from '@/model/eventClasses'
import { refuse } from '../../answers'
import type { TeamServer } from '../../teamServer'
import { eventRow, moreOf } from './access'
import type { EventRow } from './tables'
import { saveMore } from './write'

type Stated = Pick<EventRow, 'more'>

/** Each link and menu entry asks. What was read is kept as the same row, and some rows hold a megabyte. */
const known = new WeakMap<Stated, boolean>()
export function isLocked(event: Stated) {
  const locked = known.get(event) ?? !!moreOf(event).states?.includes(EventClass.Locked)
  known.set(event, locked)
  return locked
}

/** Beside a title, what people agree on. A snapshot shows it of each task. */
export const TERMS: string[] = [
  ContentClass.Schedule,
  ContentClass.TimeSection,
  ContentClass.Fee,
  ContentClass.RequirementList,
]

/** The application that an event is, or stands in, while others decide on it and ever after. */
function decidedIn(server: TeamServer, event?: EventRow): EventRow | undefined {
  if (!event) return undefined
  return event.purpose === EventClass.FlowTask && isLocked(event)
    ? event
    : decidedIn(server, eventRow(server, event.parent))
}

/**
 * Whether something of an event stays as it is: a kind of content, else its title, text and time.
 *
 * a locked event    its title, text, times, fees and requirements
 * an application    everything, also in the tasks below it, from when it is submitted until it is returned
 */
export const isAgreed = (server: TeamServer, event: EventRow | undefined, kind?: string) =>
  !!event && ((isLocked(event) && (!kind || TERMS.includes(kind))) || !!decidedIn(server, event))

function refuseDecided(server: TeamServer, event?: EventRow) {
  const application = decidedIn(server, event)
  if (application) refuse(application.finished ? '申请已结束，不能修改' : '申请已提交，退回后才能修改', 'event.locked')
}

export function refuseAgreed(server: TeamServer, event: EventRow, kind?: string) {
  if (!isAgreed(server, event, kind)) return
  refuseDecided(server, event)
  refuse('事项已锁定，请先解锁', 'event.locked')
}

/** What was agreed on for an event includes the tasks in it, so they stay there. */
export function refuseTaken(server: TeamServer, events: Pick<EventRow, 'idCode' | 'parent'>[]) {
  for (const parent of new Set(events.map(event => event.parent))) refuseDecided(server, eventRow(server, parent))
}

export function setLocked(server: TeamServer, event: EventRow, locked: boolean) {
  const more = moreOf(event)
  const others = (more.states ?? []).filter(state => state !== EventClass.Locked)
  saveMore(server, event.idCode, { ...more, states: locked ? [...others, EventClass.Locked] : others })
}
