import { EventClass } from '@/model/eventClasses'
import type { TeamServer } from '../../teamServer'
import { isReference, type ContentRow, type EventRow, type ItemRow } from './tables'

/** What only refers to an event leaves it where it is. */
function removeShown(server: TeamServer, event: string | null, holder?: string) {
  const shown = event && server.db.get<EventRow>('SELECT * FROM events WHERE idCode = ?', event)
  if (shown && shown.parent === holder) removeEvent(server, shown.idCode)
}

/** Takes a content out of its event, with the events that stood in it. */
export function removeContent(server: TeamServer, row: ContentRow) {
  const { db } = server
  removeShown(server, row.subEvent, row.event)
  for (const item of db.all<ItemRow>('SELECT * FROM listItems WHERE list = ?', row.content)) removeItem(server, item)
  db.run('DELETE FROM contentLinks WHERE idCode = ?', row.idCode)
}

export function removeItem(server: TeamServer, item: ItemRow) {
  const list = server.db.get<ContentRow>('SELECT event FROM contentLinks WHERE content = ?', item.list)
  server.db.run('DELETE FROM listItems WHERE idCode = ?', item.idCode)
  if (!isReference(item)) removeShown(server, item.event, list?.event)
}

/** An event goes with everything below it and its snapshots, and from every list that names it. */
export function removeEvent(server: TeamServer, idCode: string) {
  const { db } = server
  const going = db.all<EventRow>(
    `SELECT idCode FROM events WHERE parent = ?1 OR (purpose = '${EventClass.Snapshot}' AND json_extract(more, '$.source') = ?1)`,
    idCode,
  )
  for (const one of going) removeEvent(server, one.idCode)
  db.run(
    'DELETE FROM listItems WHERE event = ?1 OR list IN (SELECT content FROM contentLinks WHERE event = ?1)',
    idCode,
  )
  db.run('DELETE FROM contentLinks WHERE event = ?1 OR subEvent = ?1', idCode)
  db.run('DELETE FROM eventMembers WHERE event = ?', idCode)
  db.run('DELETE FROM eventInvitations WHERE event = ?', idCode)
  db.run('DELETE FROM eventsTopped WHERE event = ?', idCode)
  db.run('DELETE FROM unsavedEvents WHERE event = ?', idCode)
  db.run('DELETE FROM eventTodos WHERE event = ?', idCode)
  db.run('DELETE FROM eventReminders WHERE event = ?', idCode)
  db.run('DELETE FROM schedules WHERE event = ?', idCode)
  db.run('DELETE FROM scheduleAccepts WHERE event = ?', idCode)
  db.run('DELETE FROM preEvents WHERE pre = ?1 OR post = ?1', idCode)
  db.run('DELETE FROM events WHERE idCode = ?', idCode)
}
