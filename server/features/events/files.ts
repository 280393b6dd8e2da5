import * as codes from '@/model/eventCodes'
import { answer, Refusal, refuse } from '../../answers'
import { rewritten } from '../../rewritten'
import { eventFor } from './access'
import { write } from './contents'
import { copiesOf } from './copying'
import { linkFor } from './links'
import { checkExtension, renamePending } from '../files/files'
import { editFiles, fileFor, fileHolder, type FileEdit } from '../files/fileHolders'

const edit = (call: Parameters<typeof write>[0], idCode: string, change: FileEdit) =>
  write(call, { idCode }, {}, change)

fileHolder({
  table: 'events',
  id: 'titleContent',
  data: 'more',
  check: (call, holder) =>
    eventFor(call, call.db.get<{ idCode: string }>('SELECT idCode FROM events WHERE titleContent = ?', holder)),
  edit,
})
fileHolder({
  table: 'contentLinks',
  id: 'content',
  check: (call, idCode) => linkFor(call, { idCode }),
  edit,
})
fileHolder({
  table: 'listItems',
  check(call, holder) {
    const item = call.db.get<{ list: string }>('SELECT list FROM listItems WHERE idCode = ?', holder)
    linkFor(call, { idCode: item?.list })
  },
  edit,
})

answer(codes.renameAttachment, call => {
  const { idCode, filename } = call.vars.object ?? call.vars
  const name = String(filename ?? '').trim()
  if (!name || /^\.\w+$/.test(name)) refuse('文件名不能为空')
  if (/[/\\]/.test(name)) refuse('文件名不能包含斜线')
  if (renamePending(call, idCode, name)) return
  const { holder, file: now } = fileFor(call, idCode)
  checkExtension(name, now.filename)
  const changed = rewritten(now.filename, name, call.vars._base?.filename)
  editFiles(call, holder, files => files.map(file => (file.idCode === idCode ? { ...file, filename: changed } : file)))
})

/**
 * Locked files and those that the caller can't see stay behind; he counts what he gets. An editor gets the files
 * themselves, and asks for copies when it is saved.
 */
answer(codes.copyAttachments, call => {
  const { content, attachments = [], cached } = call.body as codes.FilesToCopy
  const copies = attachments.flatMap(({ idCode }) => {
    try {
      const { file } = fileFor(call, idCode)
      const copies = copiesOf([file])
      return cached && copies.length ? file : copies
    } catch (error) {
      if (error instanceof Refusal) return []
      throw error
    }
  })
  if (copies.length && !cached) editFiles(call, content?.idCode ?? '', files => [...files, ...copies])
  return copies
})
