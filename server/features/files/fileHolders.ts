import type { Attachment, TitleContent } from '../../../src/model/events'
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
  /** files lie here beside their own place, which counts while it is there */
  keepsCopies?: boolean
}

const holders: FileHolder[] = []
export const fileHolder = (holder: FileHolder) => void holders[holder.keepsCopies ? 'push' : 'unshift'](holder)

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

function holderOf(call: Call, idCode: string) {
  for (const holder of holders) {
    const row = call.db.get<{ data: string }>(`SELECT data FROM (${holder.rows}) WHERE holder = ?`, idCode)
    if (row) return { ...holder, ...row }
  }
  return refuse('内容不存在或已被删除', 'content.notFound')
}

export const editFiles = (call: Call, holder: string, change: FileEdit) =>
  void holderOf(call, holder).edit(call, holder, change)

/** The text, files and links of a record, for whoever may see it. */
export function heldText(call: Call, idCode: string): TitleContent {
  const { check, data } = holderOf(call, idCode)
  check(call, idCode)
  const { text, attachments, links } = JSON.parse(data) as TitleContent
  return { idCode, text, attachments, links }
}
