import { EventClass } from '@/model/eventClasses'
import { Most } from '@/model/sizes'
import { refuse } from '../../answers'
import type { TeamServer } from '../../teamServer'
import { eventRow } from './access'
import type { ContentRow, EventRow, ItemRow } from './tables'

export const endOf = ({ db }: TeamServer, table: 'contentLinks' | 'listItems', column: string, id: string) =>
  (db.get<{ last: number | null }>(`SELECT max(position) AS last FROM ${table} WHERE ${column} = ?`, id)?.last ?? 0) + 1

/** Callers send a place of their own making, or none for the end. */
export const given = (position: unknown) => (Number.isFinite(position) ? Number(position) : undefined)

const BELOW = `WITH RECURSIVE below (id) AS (
    SELECT idCode FROM events WHERE parent = ?1 UNION SELECT idCode FROM events JOIN below ON parent = id)`

/** How many layers an event has with what stands below it. */
const depthOf = ({ db }: TeamServer, idCode: string) =>
  db.get<{ depth: number }>(
    `WITH RECURSIVE below (id, depth) AS (
       SELECT ?1, 1 UNION ALL SELECT idCode, depth + 1 FROM events JOIN below ON parent = id)
     SELECT max(depth) AS depth FROM below`,
    idCode,
  )!.depth

/** Whether an event is another one, or stands somewhere above it. */
export const holds = (server: TeamServer, idCode: string, other?: EventRow): boolean =>
  !!other && (other.idCode === idCode || holds(server, idCode, eventRow(server, other.parent)))

/** A tree is read from its top down, so that a single one of thousands of layers would take everybody's time. */
export function refuseDeep(server: TeamServer, parent?: EventRow, below = 1) {
  let depth = below
  for (let above = parent; above; above = eventRow(server, above.parent)) depth += 1
  if (depth > Most.depth) refuse(`最多${Most.depth}层`, 'tooDeep')
}

/** The events that live in a content. What it only refers to lives elsewhere. */
export const eventsIn = ({ db }: TeamServer, { event, content, subEvent }: ContentRow) =>
  db.all<EventRow>(
    `SELECT * FROM events WHERE parent = ? AND (idCode = ?
       OR idCode IN (SELECT event FROM listItems WHERE list = ? AND kind NOT LIKE '%Refer'))`,
    event,
    subEvent,
    content,
  )

/** A project is one only at the top of its tree. */
export const purposeBelow = (purpose: string) => (purpose === EventClass.Project ? EventClass.Task : purpose)

/** Puts an event below another one or, without a parent, at the top. Everything below it comes along. */
export function moveEvent(
  server: TeamServer,
  idCode: string,
  { parent, tenant }: { parent?: EventRow; tenant: string },
) {
  const { db } = server
  if (holds(server, idCode, parent)) refuse('不能移动到自身')
  refuseDeep(server, parent, depthOf(server, idCode))
  const root = parent && (parent.root ?? parent.idCode)
  db.run(
    'UPDATE events SET parent = ?, root = ?, tenant = ? WHERE idCode = ?',
    parent?.idCode ?? null,
    root ?? null,
    tenant,
    idCode,
  )
  db.run(`${BELOW} UPDATE events SET root = ?2, tenant = ?3 WHERE idCode IN below`, idCode, root ?? idCode, tenant)
}

/** Fractional places come ever closer; then the whole list gets room again. */
const TOO_CLOSE = 1e-6
export function keepRoom({ db }: TeamServer, table: 'contentLinks' | 'listItems', holder: string) {
  const column = table === 'contentLinks' ? 'event' : 'list'
  const rows = db.all<ItemRow>(
    `SELECT idCode, position FROM ${table} WHERE ${column} = ? ORDER BY position, rowid`,
    holder,
  )
  if (!rows.some(({ position }, n) => n && position - rows[n - 1]!.position < TOO_CLOSE)) return
  rows.forEach(({ idCode }, n) => db.run(`UPDATE ${table} SET position = ? WHERE idCode = ?`, (n + 1) * 10, idCode))
}
