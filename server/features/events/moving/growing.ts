import { EventClass } from '@/model/eventClasses'
import { Most } from '@/model/sizes'
import { refuse } from '../../../answers'
import type { TeamServer } from '../../../teamServer'
import { inParts } from '../../../turns'
import { refuseCopies } from '../copying'
import { holds } from '../places'
import { removeEvent } from '../remove'
import type { EventRow } from '../tables'
import { addEvent, holdBack } from '../write'

/** So many are copied while everybody waits: it takes less than a tenth of a second. */
const AT_ONCE = 100

const COUNT = `WITH RECURSIVE tree (id) AS (
    SELECT value FROM json_each(?1) UNION SELECT idCode FROM events JOIN tree ON parent = id)
  SELECT count(*) AS count FROM (SELECT 1 FROM tree LIMIT ?2)`

/** Refuses copies that can't be made, and tells whether there are too many events below them to make them at once. */
export function areMany(server: TeamServer, events: Pick<EventRow, 'idCode'>[], target: EventRow) {
  if (events.some(({ idCode }) => holds(server, idCode, target))) refuse('不能复制到自身')
  const ids = JSON.stringify(events.map(({ idCode }) => idCode))
  const { count } = server.db.get<{ count: number }>(COUNT, ids, Most.copies + 1)!
  if (count > Most.copies) refuseCopies()
  return count > AT_ONCE
}

/**
 * Thousands of events would hold everybody up for seconds. So they come about in parts, below a template of nobody's, where
 * no list shows them, and go to their place in one step: `settle` does that. What is left of one that was broken off goes
 * after a day, like any event that nobody has saved.
 */
export async function growing<Copy, Result>(
  server: TeamServer,
  { tenant }: EventRow,
  copies: (holder: EventRow) => Generator<void, Copy>[],
  settle: (grown: Copy[]) => Result,
): Promise<() => Result> {
  const holder = server.db.transaction(() => {
    const row = addEvent(server, { purpose: EventClass.Template, creator: '', tenant })
    holdBack(server, row)
    return row
  })
  const grown: Copy[] = []
  for (const copy of copies(holder)) grown.push(await inParts(server.db, copy))
  return () => {
    const result = settle(grown)
    removeEvent(server, holder.idCode)
    return result
  }
}
