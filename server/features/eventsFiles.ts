import * as codes from '../../src/model/eventCodes'
import type { Attachment } from '../../src/model/events'
import { answer, Refusal, refuse, type Call } from '../answers'
import { eventFor } from './eventsAccess'
import { write } from './eventsContents'
import { copiesOf } from './eventsCopying'
import { linkFor } from './eventsLinks'

/** Files are named by whatever holds them: an event's title content, a content, a line of a list. */
const HOLDER_OF = `SELECT holder, event, file.value AS file FROM (
    SELECT titleContent AS holder, idCode AS event, more AS data FROM events
    UNION ALL SELECT content, NULL, data FROM contentLinks UNION ALL SELECT idCode, NULL, data FROM listItems
  ), json_each(data, '$.attachments') AS file WHERE json_extract(file.value, '$.idCode') = ?`

interface Holder {
  holder: string
  event: string | null
  file: string
}

/** A file with its holder, if the caller may see that. */
export function fileFor(call: Call, idCode = '') {
  const holder = call.db.get<Holder>(HOLDER_OF, idCode)
  if (!holder) refuse('附件不存在或已被删除', 'osm.notFound')
  if (holder.event) eventFor(call, { idCode: holder.event })
  else {
    const item = call.db.get<{ list: string }>('SELECT list FROM listItems WHERE idCode = ?', holder.holder)
    linkFor(call, { idCode: item?.list ?? holder.holder })
  }
  return { holder: holder.holder, file: JSON.parse(holder.file) as Attachment }
}

answer(codes.renameAttachment, call => {
  const { idCode, filename } = call.vars.object ?? call.vars
  const name = String(filename ?? '').trim()
  if (!name) refuse('文件名不能为空')
  const { holder } = fileFor(call, idCode)
  write(call, { idCode: holder }, {}, files =>
    files.map(file => (file.idCode === idCode ? { ...file, filename: name } : file)),
  )
})

/** Locked files and those that the caller can't see stay behind; he counts what he gets. */
answer(codes.copyAttachments, call => {
  const { content, attachments = [] } = call.body as { content?: { idCode: string }; attachments?: Attachment[] }
  const copies = attachments.flatMap(({ idCode }) => {
    try {
      return copiesOf([fileFor(call, idCode).file])
    } catch (error) {
      if (error instanceof Refusal) return []
      throw error
    }
  })
  if (copies.length) write(call, content, {}, files => [...files, ...copies])
  return copies
})
