import { ContentClass, EventClass } from '@/model/eventClasses'
import { refuse } from '../../answers'
import { tables, triggers } from '../../db'
import type { TeamServer } from '../../teamServer'
import { whenAdded } from '../../upgrades'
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

/** The tasks that were agreed on with their event, while it is locked. Those that were added since are free. */
tables(`
  CREATE TABLE IF NOT EXISTS agreedTasks (task TEXT PRIMARY KEY, event TEXT NOT NULL) WITHOUT ROWID;
  CREATE INDEX IF NOT EXISTS agreedTasks_by_event ON agreedTasks (event);
`)
triggers(`
  CREATE TRIGGER IF NOT EXISTS agreedTasks_go AFTER DELETE ON events
    BEGIN DELETE FROM agreedTasks WHERE task = OLD.idCode; END;
`)

/** A snapshot shows nobody what is private. */
const TASKS = `SELECT idCode, parent FROM events WHERE parent = ?1 AND idCode IN (
  SELECT subEvent FROM contentLinks WHERE event = ?1 AND isPrivate = 0
  UNION ALL SELECT listItems.event FROM contentLinks JOIN listItems ON list = content
    WHERE contentLinks.event = ?1 AND isPrivate = 0 AND listItems.kind NOT LIKE '%Refer'
      AND contentLinks.kind IN ('${ContentClass.SubEventList}', '${ContentClass.RequirementList}'))`
const agreeOnTasks = ({ db }: TeamServer, event: string) =>
  db.run(`INSERT OR REPLACE INTO agreedTasks (task, event) ${TASKS}`, event)

whenAdded('agreedTasks', server => {
  const locked = server.db.all<EventRow>(
    'SELECT * FROM events WHERE purpose <> ? AND instr(more, ?)',
    EventClass.FlowTask,
    EventClass.Locked,
  )
  for (const { idCode } of locked) agreeOnTasks(server, idCode)
})

/** A requirement was agreed on with its task. Nobody can add another one meanwhile. */
const isAgreedAmong = ({ db }: TeamServer, events: string[]) =>
  !!db.get(
    `SELECT 1 FROM agreedTasks WHERE task IN (SELECT value FROM json_each(?1))
     UNION ALL SELECT 1 FROM listItems JOIN contentLinks ON content = list JOIN agreedTasks ON task = contentLinks.event
       WHERE listItems.event IN (SELECT value FROM json_each(?1)) AND isPrivate = 0
         AND listItems.kind = '${ContentClass.RequirementItem}'
     LIMIT 1`,
    JSON.stringify(events),
  )

/** The application that an event is, or stands in, while others decide on it and ever after. */
function decidedIn(server: TeamServer, event?: EventRow): EventRow | undefined {
  if (!event) return undefined
  return event.purpose === EventClass.FlowTask && isLocked(event)
    ? event
    : decidedIn(server, eventRow(server, event.parent))
}

/**
 * What of an event stays as it is: asked for a kind of content, else for its title, text and time.
 *
 * a locked event    its title, text, times, fees and requirements
 * a task in it      the same, and its place
 * an application    everything, also in the tasks below it, from when it is submitted until it is returned
 */
export function agreedIn(server: TeamServer, event?: EventRow): (kind?: string) => boolean {
  if (!event) return () => false
  if (decidedIn(server, event)) return () => true
  const hasTerms = isLocked(event) || (!!event.parent && isAgreedAmong(server, [event.idCode]))
  return kind => hasTerms && (!kind || TERMS.includes(kind))
}
export const isAgreed = (server: TeamServer, event: EventRow | undefined, kind?: string) =>
  agreedIn(server, event)(kind)

/** No template comes into what people have agreed on, or apply for. */
export const takesTemplate = (server: TeamServer, event: EventRow) =>
  !moreOf(event).serialNo && !isAgreed(server, event)

function refuseDecided(server: TeamServer, event?: EventRow) {
  const application = decidedIn(server, event)
  if (application) refuse(application.finished ? '申请已结束，不能修改' : '申请已提交，退回后才能修改', 'event.locked')
}

export function refuseAgreed(server: TeamServer, event: EventRow, kind?: string) {
  if (!isAgreed(server, event, kind)) return
  refuseDecided(server, event)
  refuse(isLocked(event) ? '事项已锁定，请先解锁' : HELD, 'event.locked')
}

const HELD = '所在事项已锁定，请先解锁'

/** What was agreed on for an event includes the tasks in it, so they stay there. */
export function refuseTaken(server: TeamServer, events: Pick<EventRow, 'idCode' | 'parent'>[]) {
  for (const parent of new Set(events.map(event => event.parent))) refuseDecided(server, eventRow(server, parent))
  const taken = events.map(({ idCode }) => idCode)
  if (isAgreedAmong(server, taken)) refuse(HELD, 'event.locked')
}

export function setLocked(server: TeamServer, event: EventRow, locked: boolean) {
  const more = moreOf(event)
  const others = (more.states ?? []).filter(state => state !== EventClass.Locked)
  saveMore(server, event.idCode, { ...more, states: locked ? [...others, EventClass.Locked] : others })
  server.db.run('DELETE FROM agreedTasks WHERE event = ?', event.idCode)
  if (locked && event.purpose !== EventClass.FlowTask) agreeOnTasks(server, event.idCode)
}
