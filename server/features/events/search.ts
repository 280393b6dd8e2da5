import { EventClass } from '@/model/eventClasses'
import { searchEvents, type FoundEvent } from '@/model/home'
import { answer } from '../../answers'
import { countOf } from '../../paging'
import { IS_ONLY_A_DAY, IS_WORK, Role, roleIn } from './access'
import { classCodesOf } from './records'
import type { EventRow } from './tables'

interface FoundRow extends EventRow {
  rootTitle: string | null
  creatorName: string | null
}

const PAGE = 10
const BATCH = 100

/** A wide sieve that an index can serve. Who really may see a row is decided row by row. */
const CANDIDATES = `SELECT events.*, (SELECT name FROM users WHERE idCode = events.creator) AS creatorName,
    (SELECT title FROM events AS top WHERE top.idCode = events.root) AS rootTitle
  FROM events WHERE title <> '' AND instr(lower(title), lower(?2)) > 0
    AND purpose <> '${EventClass.Simple}' AND ${IS_WORK} AND NOT ${IS_ONLY_A_DAY}
    AND (public = 1 OR EXISTS (SELECT 1 FROM eventMembers WHERE user = ?1 AND event IN (events.idCode, parent, root)))
  ORDER BY changedAt DESC, idCode LIMIT ${BATCH} OFFSET ?3`

const toFound = (row: FoundRow): FoundEvent => ({
  idCode: row.idCode,
  classCodes: classCodesOf(row),
  title: row.title,
  creator: { idCode: row.creator, name: row.creatorName ?? '' },
  ...(row.rootTitle !== null && { root: { title: row.rootTitle } }),
})

answer(searchEvents, call => {
  const { db, user, vars } = call
  const wanted = countOf(vars.offset) + PAGE
  const found: FoundRow[] = []
  for (let from = 0; found.length < wanted; from += BATCH) {
    const rows = db.all<FoundRow>(CANDIDATES, user.idCode, String(vars.searchText ?? '').trim(), from)
    found.push(...rows.filter(row => roleIn(call, row) > Role.none))
    if (rows.length < BATCH) break
  }
  return found.slice(wanted - PAGE, wanted).map(toFound)
})
