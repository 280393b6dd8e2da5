import { ATTACHMENT_LOCKED } from '../../src/model/eventClasses'
import * as codes from '../../src/model/eventCodes'
import type { Attachment } from '../../src/model/events'
import { isClass, newIdCode } from '../../src/model/objects'
import { answer, Refusal, refuse, type Call } from '../answers'
import { eventFor } from './eventsAccess'
import { write } from './eventsContents'
import { linkFor } from './eventsLinks'

/** Files are named by whatever holds them: an event's title content, a content, a line of a list. */
const HOLDERS = `
  SELECT titleContent AS holder, idCode AS event, more AS data FROM events
  UNION ALL SELECT content, NULL, data FROM contentLinks UNION ALL SELECT idCode, NULL, data FROM listItems`
const HOLDER_OF = `SELECT holder, event, data FROM (${HOLDERS}), json_each(data, '$.attachments') AS file
  WHERE json_extract(file.value, '$.idCode') = ?`

interface Holder {
  holder: string
  event: string | null
  data: string
}

const filesIn = ({ data }: Pick<Holder, 'data'>) =>
  (JSON.parse(data) as { attachments?: Attachment[] }).attachments ?? []

/** A file with its holder, if the caller may see that. */
function fileFor(call: Call, idCode = '') {
  const holder = call.db.get<Holder>(HOLDER_OF, idCode)
  if (!holder) refuse('附件不存在或已被删除', 'osm.notFound')
  if (holder.event) eventFor(call, { idCode: holder.event })
  else {
    const item = call.db.get<{ list: string }>('SELECT list FROM listItems WHERE idCode = ?', holder.holder)
    linkFor(call, { idCode: item?.list ?? holder.holder })
  }
  return { holder, file: filesIn(holder).find(each => each.idCode === idCode)! }
}

answer(codes.renameAttachment, call => {
  const { idCode, filename } = call.vars.object ?? call.vars
  const name = String(filename ?? '').trim()
  if (!name) refuse('文件名不能为空')
  const { holder, file } = fileFor(call, idCode)
  const attachments = filesIn(holder).map(each => (each.idCode === file.idCode ? { ...each, filename: name } : each))
  write(call, { idCode: holder.holder }, { attachments })
})

/** Locked files and those that the caller can't see stay behind; he counts what he gets. */
answer(codes.copyAttachments, call => {
  const { content, attachments = [] } = call.body as { content?: { idCode: string }; attachments?: Attachment[] }
  const copies = attachments.flatMap(({ idCode }) => {
    try {
      const { file } = fileFor(call, idCode)
      return isClass(file, ATTACHMENT_LOCKED)
        ? []
        : [{ ...file, idCode: newIdCode('morvane.platform.osm.ObjectStorage') }]
    } catch (error) {
      if (error instanceof Refusal) return []
      throw error
    }
  })
  const receiver = call.db.get<Holder>(
    `SELECT holder, event, data FROM (${HOLDERS}) WHERE holder = ?`,
    content?.idCode ?? '',
  )
  if (!receiver) refuse('内容不存在或没有权限查看', 'content.notFound')
  if (copies.length) write(call, { idCode: receiver.holder }, { attachments: [...filesIn(receiver), ...copies] })
  return copies
})
