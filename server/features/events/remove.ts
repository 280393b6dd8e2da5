import { EventClass } from '@/model/eventClasses'
import { triggers } from '../../db'
import { logFailure } from '../../failures'
import type { TeamServer } from '../../teamServer'
import { inParts } from '../../turns'
import { eventRows } from './access'
import { hide, inUse, nowhere } from './nowhere'
import { eventsIn, moveContent, moveEvents, treeOf } from './places'
import { isReference, type ContentRow, type EventRow, type ItemRow } from './tables'

triggers(`CREATE INDEX IF NOT EXISTS events_snapshots ON events (json_extract(more, '$.source'))
  WHERE purpose = '${EventClass.Snapshot}'`)

/** So many are removed while everybody waits: it takes less than a tenth of a second. */
const AT_ONCE = 200

const GONE = '(SELECT value FROM json_each(?1))'
const TREE = `SELECT id FROM ${treeOf('?1')} LIMIT ?2`
const SNAPSHOTS = `SELECT idCode AS id FROM events
  WHERE purpose = '${EventClass.Snapshot}' AND json_extract(more, '$.source') IN ${GONE}`

/** Nobody has done anything with these days but look at them. */
const FOLLOWING_DAYS = `SELECT event AS id FROM events, json_each(repeatRule, '$.made') JOIN followingDays ON event = value
  WHERE repeatRule IS NOT NULL AND idCode IN ${GONE}`

const idsIn = ({ db }: TeamServer, sql: string, ids: string[], ...more: number[]) =>
  db.all<{ id: string }>(sql, JSON.stringify(ids), ...more).map(({ id }) => id)

/** What names events elsewhere: lists, people and their calendars. */
function forget({ db }: TeamServer, gone: string) {
  db.run(`DELETE FROM listItems WHERE event IN ${GONE}`, gone)
  db.run(`DELETE FROM contentLinks WHERE subEvent IN ${GONE}`, gone)
  for (const table of [
    'eventMembers',
    'formerMembers',
    'eventInvitations',
    'eventsTopped',
    'unsavedEvents',
    'eventTodos',
    'eventReminders',
    'schedules',
    'scheduleAccepts',
  ])
    db.run(`DELETE FROM ${table} WHERE event IN ${GONE}`, gone)
  db.run(`DELETE FROM preEvents WHERE pre IN ${GONE} OR post IN ${GONE}`, gone)
}

/**
 * Events go with their snapshots and the days that follow them, and from every list that names them. All at once: within a
 * transaction each statement takes the longer the more went before it.
 */
function removeRows(server: TeamServer, idCodes: string[]) {
  const { db } = server
  const gone = JSON.stringify([...idCodes, ...[SNAPSHOTS, FOLLOWING_DAYS].flatMap(sql => idsIn(server, sql, idCodes))])
  forget(server, gone)
  db.run(`DELETE FROM listItems WHERE list IN (SELECT content FROM contentLinks WHERE event IN ${GONE})`, gone)
  db.run(`DELETE FROM contentLinks WHERE event IN ${GONE}`, gone)
  db.run(`DELETE FROM events WHERE idCode IN ${GONE}`, gone)
}

/** Rooms of events stand in their members' inboxes. */
const WITH_ROOMS = 'SELECT events.idCode AS id FROM events JOIN topics ON topics.event = events.idCode WHERE root = ?'

/** What is too much to go at once is out of everybody's sight from now on, and goes in parts. */
function clearLater(server: TeamServer, { idCode }: EventRow) {
  const rooms = server.db.all<{ id: string }>(WITH_ROOMS, idCode).map(({ id }) => id)
  forget(server, JSON.stringify([idCode, ...rooms]))
  hide(server, idCode)
  server.db.onceSure(() => void clearNowhere(server))
}

function layAside(server: TeamServer, put: (place: EventRow) => void) {
  const place = nowhere(server)
  put(place)
  clearLater(server, place)
}

/** Events go with everything below them. */
function removeEvents(server: TeamServer, idCodes: string[]) {
  if (!idCodes.length) return
  const tree = idsIn(server, TREE, idCodes, AT_ONCE + 1)
  if (tree.length <= AT_ONCE) return removeRows(server, tree)
  const events = eventRows(server, idCodes)
  // a whole project needs no other place
  for (const whole of events.filter(({ parent }) => !parent)) clearLater(server, whole)
  const parts = events.flatMap(({ idCode, parent }) => (parent ? idCode : []))
  if (!parts.length) return
  layAside(server, parent => {
    moveEvents(server, parts, { parent, tenant: '' })
    forget(server, JSON.stringify(parts))
  })
}
export const removeEvent = (server: TeamServer, idCode: string) => removeEvents(server, [idCode])

/** Takes a content out of its event, with the events that stood in it. */
export function removeContent(server: TeamServer, row: ContentRow) {
  const { db } = server
  const lines = db.all('SELECT 1 FROM listItems WHERE list = ? LIMIT ?', row.content, AT_ONCE + 1)
  if (lines.length > AT_ONCE) return layAside(server, place => moveContent(server, row, place))
  removeEvents(
    server,
    eventsIn(server, row).map(({ idCode }) => idCode),
  )
  db.run('DELETE FROM listItems WHERE list = ?', row.content)
  db.run('DELETE FROM contentLinks WHERE idCode = ?', row.idCode)
}

/** What only refers to an event leaves it where it is. */
export function removeItem(server: TeamServer, item: ItemRow) {
  const list = server.db.get<ContentRow>('SELECT event FROM contentLinks WHERE content = ?', item.list)
  server.db.run('DELETE FROM listItems WHERE idCode = ?', item.idCode)
  const shown = server.db.get<EventRow>('SELECT * FROM events WHERE idCode = ?', item.event)
  if (shown && !isReference(item) && shown.parent === list?.event) removeEvent(server, shown.idCode)
}

const PART = 50

function* clear(server: TeamServer, place: string): Generator<void, void> {
  const { db } = server
  const lists = db.all<{ content: string }>(
    `SELECT content FROM contentLinks WHERE event IN (SELECT ?1 UNION ALL SELECT idCode FROM events WHERE root = ?1)`,
    place,
  )
  const SOME = 'DELETE FROM listItems WHERE rowid IN (SELECT rowid FROM listItems WHERE list = ? LIMIT ?)'
  for (const { content } of lists) while (db.run(SOME, content, PART)) yield
  for (;;) {
    const some = db.all<EventRow>('SELECT idCode FROM events WHERE root = ? LIMIT ?', place, PART)
    removeRows(server, some.length ? some.map(({ idCode }) => idCode) : [place])
    if (!some.length) return
    yield
  }
}

const LEFT = `SELECT idCode FROM events WHERE idCode IN (SELECT event FROM unsavedEvents) AND creator = ''`

const clearing = new WeakSet<TeamServer>()
/** Takes away what was laid aside, and what came about for nothing. A server that ended meanwhile goes on with it later. */
export async function clearNowhere(server: TeamServer) {
  if (clearing.has(server)) return
  clearing.add(server)
  try {
    for (;;) {
      await new Promise(next => setImmediate(next))
      if (!server.db.isOpen) return
      const left = server.db.all<EventRow>(LEFT).find(({ idCode }) => !inUse.has(idCode))
      if (!left) return
      await inParts(server.db, clear(server, left.idCode))
    }
  } catch (error) {
    logFailure(server, 'clearNowhere', error)
  } finally {
    clearing.delete(server)
  }
}
