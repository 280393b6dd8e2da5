import { ContentClass } from '@/model/eventClasses'
import type { Attachment, TitleContent } from '@/model/events'
import { HOLDER_GONE } from '@/model/files'
import { Refusal, refuse, type Call } from '../../answers'
import { tables, triggers, type Db } from '../../db'
import { whenAdded } from '../../upgrades'

export type FileEdit = (stored: Attachment[]) => Attachment[]

/** Records that hold files. A feature registers its own, so that files are found, renamed and removed in one way. */
interface FileHolder {
  table: string
  /** the column with the holder's id, which is unique */
  id?: string
  /** the column with its JSON, which has the list `attachments` */
  data?: string
  /** refuses whoever may not see the record */
  check(call: Call, holder: string): unknown
  /** changes the list, or refuses */
  edit(call: Call, holder: string, change: FileEdit): unknown
}

const holders: Required<FileHolder>[] = []

/** Snapshots hold their lists as they were shown, with the files of each line. */
const IN_LIST = "node.type = 'object' AND node.path LIKE '%.attachments'"

// Who asks for a file knows its id alone, and reading all records for it takes longer the more there are. Places that it
// has left stay noted: whoever is led there looks for himself.
tables(`
  CREATE TABLE IF NOT EXISTS filePlaces (file TEXT, holder TEXT, PRIMARY KEY (file, holder)) WITHOUT ROWID;
  CREATE TABLE IF NOT EXISTS filesLeft (one INTEGER PRIMARY KEY);
`)
/** Also in what a snapshot keeps of its lines. */
const namesFiles = (data: string) => `instr(${data}, '"attachments":[{')`
const holdsPictures = (data: string) => `instr(${data}, ';base64,')`

export function fileHolder({ id = 'idCode', data = 'data', ...holder }: FileHolder) {
  const { table } = holder
  holders.push({ id, data, ...holder })
  const countOf = (state: string) => `coalesce(json_array_length(${state}.${data}, '$.attachments'), 0)`
  // what a trigger may ignore is decided by the statement that set it off, so nothing is left to ignore
  const noting = (name: string, change: string) => `
    CREATE TRIGGER IF NOT EXISTS ${table}_${name}_files AFTER ${change} ON ${table} WHEN ${namesFiles(`NEW.${data}`)}
    BEGIN INSERT INTO filePlaces (file, holder) SELECT DISTINCT json_extract(node.value, '$.idCode') AS file, NEW.${id}
      FROM json_tree(NEW.${data}) AS node WHERE ${IN_LIST} AND file IS NOT NULL
        AND NOT EXISTS (SELECT 1 FROM filePlaces AS known WHERE known.file = json_extract(node.value, '$.idCode')
          AND known.holder = NEW.${id}); END;`
  const leaving = (name: string, when: string) => `
    CREATE TRIGGER IF NOT EXISTS ${table}_${name}_files AFTER ${when}
    BEGIN INSERT INTO filesLeft (one) SELECT 1 WHERE NOT EXISTS (SELECT 1 FROM filesLeft); END;`
  triggers(`${noting('add', 'INSERT')} ${noting('save', `UPDATE OF ${data}`)}
    ${leaving('leave', `DELETE ON ${table} WHEN ${namesFiles(`OLD.${data}`)}`)}
    ${leaving('lose', `UPDATE OF ${data} ON ${table} WHEN ${namesFiles(`OLD.${data}`)} AND ${countOf('OLD')} > ${countOf('NEW')}`)}
    CREATE INDEX IF NOT EXISTS ${table}_with_pictures ON ${table} (${id}) WHERE ${holdsPictures(data)};`)
}

whenAdded('filePlaces', ({ db }) => {
  for (const { table, data } of holders) db.run(`UPDATE ${table} SET ${data} = ${data} WHERE ${namesFiles(data)}`)
})

const SNAPSHOT = `${ContentClass.SnapshotContent}@`

/** Where a file stands now. It may also lie in snapshots, which come last. */
function* placesOf({ db }: Call, idCode: string) {
  const places = db.all<{ holder: string }>(
    `SELECT holder FROM filePlaces WHERE file = ? ORDER BY holder LIKE '${SNAPSHOT}%'`,
    idCode,
  )
  for (const { holder } of places)
    for (const { table, id, data, check } of holders) {
      const found = db.get<{ file: string }>(
        `SELECT node.value AS file FROM ${table}, json_tree(${data}) AS node WHERE ${id} = ? AND ${IN_LIST}
          AND json_extract(node.value, '$.idCode') = ?`,
        holder,
        idCode,
      )
      if (found) yield { holder, check, file: JSON.parse(found.file) as Attachment }
    }
}

/** A file with its holder. In a snapshot it stays when its own place is gone or hidden. */
export function fileFor(call: Call, idCode = '') {
  let refusal: unknown
  for (const { holder, check, file } of placesOf(call, idCode))
    try {
      check(call, holder)
      return { holder, file }
    } catch (error) {
      refusal ??= error
    }
  throw refusal ?? new Refusal('附件不存在或已被删除', 'osm.notFound')
}

/** Whoever comes after somebody else who took it away has what he wanted. */
export function takeAway(call: Call, idCode: string) {
  const [place] = placesOf(call, idCode)
  if (!place || place.holder.startsWith(SNAPSHOT)) return
  place.check(call, place.holder)
  editFiles(call, place.holder, files => files.filter(file => file.idCode !== idCode))
}

function holderOf(call: Call, idCode: string) {
  for (const holder of holders) {
    const { table, id, data } = holder
    const row = call.db.get<{ record: string }>(`SELECT ${data} AS record FROM ${table} WHERE ${id} = ?`, idCode)
    if (row) return { ...holder, ...row }
  }
  return refuse('内容不存在或已被删除', HOLDER_GONE)
}

export const editFiles = (call: Call, holder: string, change: FileEdit) =>
  void holderOf(call, holder).edit(call, holder, change)

/** The text, files and links of a record, for whoever may see it. */
export function heldText(call: Call, idCode: string): TitleContent {
  const { check, record } = holderOf(call, idCode)
  check(call, idCode)
  const { text, attachments, links } = JSON.parse(record) as TitleContent
  return { idCode, text, attachments, links }
}

/** Whether a picture stands in a text already. Few have any, so they have an index of their own. */
export const isInTexts = (db: Db, picture: string) =>
  holders.some(({ table, data }) =>
    db.get(`SELECT 1 FROM ${table} WHERE ${holdsPictures(data)} AND instr(${data}, ?)`, picture),
  )
