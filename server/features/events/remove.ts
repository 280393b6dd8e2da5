import { EventClass } from '@/model/eventClasses'
import type { TeamServer } from '../../teamServer'
import { eventsIn } from './places'
import { isReference, type ContentRow, type EventRow, type ItemRow } from './tables'

/** Takes a content out of its event, with the events that stood in it. */
export function removeContent(server: TeamServer, row: ContentRow) {
  const { db } = server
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

const GONE = '(SELECT value FROM json_each(?1))'
const TREE = `WITH RECURSIVE tree (id) AS (
  SELECT value FROM json_each(?1) UNION SELECT idCode FROM events JOIN tree ON parent = id) SELECT id FROM tree`
const SNAPSHOTS = `SELECT idCode AS id FROM events
  WHERE purpose = '${EventClass.Snapshot}' AND json_extract(more, '$.source') IN ${GONE}`

const idsIn = ({ db }: TeamServer, sql: string, ids: string[]) =>
  db.all<{ id: string }>(sql, JSON.stringify(ids)).map(({ id }) => id)

/**
 * Events go with everything below them and their snapshots, and from every list that names them. All at once: within a
 * transaction each statement takes the longer the more went before it, and a large project would stop everybody.
 */
function removeEvents(server: TeamServer, idCodes: string[]) {
  if (!idCodes.length) return
  const { db } = server
  const tree = idsIn(server, TREE, idCodes)
  removeEvents(server, idsIn(server, SNAPSHOTS, tree))
  const gone = JSON.stringify(tree)
  db.run(
    `DELETE FROM listItems WHERE event IN ${GONE} OR list IN (SELECT content FROM contentLinks WHERE event IN ${GONE})`,
    gone,
  )
  db.run(`DELETE FROM contentLinks WHERE event IN ${GONE} OR subEvent IN ${GONE}`, gone)
  for (const table of [
    'eventMembers',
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
  db.run(`DELETE FROM events WHERE idCode IN ${GONE}`, gone)
}

export const removeEvent = (server: TeamServer, idCode: string) => removeEvents(server, [idCode])
