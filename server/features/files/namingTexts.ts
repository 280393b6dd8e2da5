import type { Db, Value } from '../../db'
import { breaks } from '../../turns'

/** These name files without showing them to anybody. */
const OWN_RECORDS = new Set(['storedFiles', 'answeredCalls', 'filePlaces'])
const PART = 500

/** A text that may name a file, with where it stands. */
export interface NamingText {
  table: string
  column: string
  /** which row, as a condition and its values */
  row: string
  key: Value[]
  text: string
}

type Column = { name: string; type: string; pk: number }
type Row = Record<string, Value>

/** All texts with one of the signs, of any table, a few hundred rows at a time: in a large team there are gigabytes. */
function* partsWith(db: Db, signs: string[]): Generator<NamingText[]> {
  for (const { table, sql } of db.all<{ table: string; sql: string }>(
    `SELECT name AS "table", sql FROM sqlite_master WHERE type = 'table'`,
  )) {
    const all = OWN_RECORDS.has(table) ? [] : db.all<Column>(`PRAGMA table_info(${table})`)
    const columns = all.flatMap(({ name, type }) => (type === 'TEXT' ? name : []))
    if (!columns.length) continue
    const own = all.filter(({ pk }) => pk).sort((one, two) => one.pk - two.pk)
    const keys = sql.includes('WITHOUT ROWID') ? own.map(({ name }) => name) : ['rowid']
    const selected = keys.map(key => `${key} AS ${key}`).join()
    const than = (sign: string) => `(${keys.join()}) ${sign} (${keys.map(() => '?').join()})`
    const named = columns.flatMap(column => signs.map(() => `instr(${column}, ?)`)).join(' OR ')
    const row = keys.map(key => `${key} = ?`).join(' AND ')

    for (let after: Value[] | undefined, isThrough = false; !isThrough;) {
      const from = after ? than('>') : 'true'
      const end = db.get<Row>(
        `SELECT ${selected} FROM ${table} WHERE ${from} ORDER BY ${keys.join()} LIMIT 1 OFFSET ${PART}`,
        ...(after ?? []),
      )
      const to = end && keys.map(key => end[key]!)
      const rows = db.all<Row>(
        `SELECT ${selected}, ${columns.join()} FROM ${table} WHERE ${from} AND ${to ? than('<=') : 'true'} AND (${named})`,
        ...(after ?? []),
        ...(to ?? []),
        ...columns.flatMap(() => signs),
      )
      yield rows.flatMap(found =>
        columns.flatMap(column => {
          const text = found[column]
          if (typeof text !== 'string' || !signs.some(sign => text.includes(sign))) return []
          return { table, column, row, key: keys.map(key => found[key]!), text }
        }),
      )
      after = to
      isThrough = !to
    }
  }
}

export const textsWith = (db: Db, signs: string[]) => [...partsWith(db, signs)].flat()

/**
 * The same while others have their answers in between. What they write is heard of as well, since it may have moved from
 * where nobody has looked yet. `decide` acts before anybody else does.
 */
export async function throughTexts<Result>(
  db: Db,
  signs: string[],
  see: (text: string, found?: NamingText) => void,
  decide: () => Result,
): Promise<Result> {
  const pause = breaks()
  const deafen = db.hearWrites(values => {
    for (const value of values) if (typeof value === 'string' && signs.some(sign => value.includes(sign))) see(value)
  })
  try {
    for (const part of partsWith(db, signs)) {
      for (const found of part) see(found.text, found)
      await pause()
    }
    return decide()
  } finally {
    deafen()
  }
}

/** Where something with a sign of its own stands, looked for in the same way and true for whoever asks at once. */
export async function placesOf(db: Db, sign: string): Promise<() => NamingText[]> {
  const found: NamingText[] = []
  let isMoved = false
  const see = (_text: string, place?: NamingText) => {
    if (place) found.push(place)
    else isMoved = true
  }
  const writes = await throughTexts(db, [sign], see, () => db.writes)
  return () => (isMoved || db.writes !== writes ? textsWith(db, [sign]) : found)
}
