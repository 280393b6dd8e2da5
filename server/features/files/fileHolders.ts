import type { Attachment } from '../../../src/model/events'
import { Refusal, refuse, type Call } from '../../answers'

export type FileEdit = (stored: Attachment[]) => Attachment[]

/** Records that hold files. A feature registers its own, so that files are found, renamed and removed in one way. */
interface FileHolder {
  /** selects `holder`, the record's id, and `data`, JSON with the list `attachments` */
  rows: string
  /** refuses whoever may not see the record */
  check(call: Call, holder: string): unknown
  /** changes the list, or refuses */
  edit(call: Call, holder: string, change: FileEdit): unknown
}

const holders: FileHolder[] = []
export const fileHolder = (holder: FileHolder) => void holders.push(holder)

/** A file with its holder. It may also lie in snapshots, where it stays when its own place is gone or hidden. */
export function fileFor(call: Call, idCode = '') {
  let refusal: unknown
  for (const { rows, check } of holders) {
    const places = call.db.all<{ holder: string; file: string }>(
      `SELECT holder, file.value AS file FROM (${rows}), json_each(data, '$.attachments') AS file
        WHERE json_extract(file.value, '$.idCode') = ?`,
      idCode,
    )
    for (const { holder, file } of places) {
      try {
        check(call, holder)
        return { holder, file: JSON.parse(file) as Attachment }
      } catch (error) {
        refusal ??= error
      }
    }
  }
  throw refusal ?? new Refusal('附件不存在或已被删除', 'osm.notFound')
}

export function editFiles(call: Call, holder: string, change: FileEdit) {
  const found = holders.find(({ rows }) => call.db.get(`SELECT holder FROM (${rows}) WHERE holder = ?`, holder))
  if (!found) refuse('内容不存在或已被删除', 'content.notFound')
  found.edit(call, holder, change)
}
