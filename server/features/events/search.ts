import { EventClass } from '@/model/eventClasses'
import { searchEvents, type FoundEvent } from '@/model/home'
import { answer, type Call } from '../../answers'
import { countOf } from '../../paging'
import { holds } from '../../searching'
import { breaks } from '../../turns'
import { userRow } from '../../users'
import { eventRow, IS_ONLY_A_DAY, IS_WORK, Role, roleIn, TAKES_PART } from './access'
import { classCodesOf } from './records'
import type { EventRow } from './tables'

const PAGE = 10
/** Usual words are found among the latest events; for others ever more are looked at. */
const [FIRST, MOST] = [200, 3200]

/** A part of all events, the latest first. Few bear such a title, and only of these SQLite asks who belongs to them. */
const CANDIDATES = `SELECT idCode FROM (
    SELECT * FROM events INDEXED BY events_changed ORDER BY changedAt DESC LIMIT ?4 OFFSET ?3) AS events
  WHERE title <> '' AND ${holds('title', '?2')}
    AND purpose <> '${EventClass.Simple}' AND ${IS_WORK} AND NOT ${IS_ONLY_A_DAY} AND (public = 1 OR ${TAKES_PART})
  ORDER BY changedAt DESC, idCode`

/** Visitors find what is open to them by itself, and not all that stands in it. */
function isFound(call: Call, row: EventRow) {
  const role = roleIn(call, row)
  return role > Role.reader || (role === Role.reader && !!row.public)
}

function toFound({ server }: Pick<Call, 'server'>, row: EventRow): FoundEvent {
  const root = eventRow(server, row.root)
  return {
    idCode: row.idCode,
    classCodes: classCodesOf(row),
    title: row.title,
    creator: { idCode: row.creator, name: userRow(server, row.creator)?.name ?? '' },
    ...(root && { root: { title: root.title } }),
  }
}

/** What nobody has ever written is looked for among all events, while others have their answers. */
answer(searchEvents, async call => {
  const { db, server, user, vars } = call
  const wanted = countOf(vars.offset) + PAGE
  const [pause, found] = [breaks(), new Map<string, EventRow>()]
  const text = String(vars.searchText ?? '').trim()
  const { count } = db.get<{ count: number }>('SELECT count(*) AS count FROM events')!
  let [from, size] = [0, FIRST]
  while (found.size < wanted && from < count) {
    await pause()
    for (const { idCode } of db.all<EventRow>(CANDIDATES, user.idCode, text, from, size)) {
      if (found.size === wanted) break
      const row = eventRow(server, idCode)!
      if (isFound(call, row)) found.set(idCode, row)
    }
    from += size
    size = Math.min(MOST, size * 2)
  }
  return [...found.values()].slice(wanted - PAGE, wanted).map(row => toFound(call, row))
})
