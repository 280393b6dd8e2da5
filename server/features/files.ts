import { ErrorCodes } from '../../src/model/constants'
import { ATTACHMENT, ATTACHMENT_LOCKED } from '../../src/model/eventClasses'
import type { Attachment } from '../../src/model/events'
import * as codes from '../../src/model/files'
import { isClass, newIdCode } from '../../src/model/objects'
import { answer, refuse } from '../answers'
import { secret } from '../sessions'
import { maxFileSize, type StoredFile } from '../storage'
import { write } from './eventsContents'
import { fileFor } from './eventsFiles'
import { iso } from './eventsRecords'

const urlOf = (key: string) => `/h5/service/files/${key}`

const kinds = {
  image: /\.(png|jpe?g|gif|webp|bmp|svg)$/i,
  video: /\.(mp4|mov|m4v|webm|avi)$/i,
  audio: /\.(mp3|m4a|aac|wav|amr)$/i,
}
const typeOf = (filename: string) =>
  (Object.keys(kinds) as (keyof typeof kinds)[]).find(kind => kinds[kind].test(filename)) ?? 'file'

answer(codes.beginUpload, ({ db, user, vars: { object } }) => {
  const { filename, size, remark = '', content } = object
  if (!filename) refuse('文件名不能为空')
  if (Number(size) > maxFileSize()) refuse('文件过大', ErrorCodes.ERROR_NOT_ENOUGH_SPACE)
  const [idCode, key] = [newIdCode(ATTACHMENT), secret()]
  db.run(
    'INSERT INTO storedFiles (key, idCode, uploader, filename, remark, content) VALUES (?, ?, ?, ?, ?, ?)',
    key,
    idCode,
    user.idCode,
    String(filename),
    String(remark),
    content?.idCode ?? null,
  )
  return { idCode, key, url: urlOf(key) }
})

answer(codes.endUpload, call => {
  const { db, user, vars } = call
  const file = db.get<StoredFile>('SELECT * FROM storedFiles WHERE idCode = ?', vars.object.idCode)
  if (file?.uploader !== user.idCode || file.size === null) refuse('文件没有上传完成')
  const { idCode, key, filename, size, remark, content } = file
  const now = iso(Date.now())
  const fileType = typeOf(filename)
  const stored: Attachment & { size: number } = {
    idCode,
    classCodes: [ATTACHMENT],
    key,
    filename,
    fileext: /\.(\w+)$/.exec(filename)?.[1] ?? '',
    fileType,
    size,
    remark,
    thumbnail: fileType === 'image' ? urlOf(key) : '',
    previewUrl: urlOf(key),
    uploader: { idCode: user.idCode, name: user.name },
  }
  if (content) write(call, { idCode: content }, {}, files => [...files.filter(one => one.idCode !== idCode), stored])
  const { name } = user
  return {
    ...stored,
    uploadTime: now,
    ...(content && {
      content: { idCode: content, lastModifyTime: now, lastModifyUser: { idCode: user.idCode, name } },
    }),
  }
})

answer(codes.downloadFile, call => {
  const { file } = fileFor(call, call.vars.object?.idCode)
  if (isClass(file, ATTACHMENT_LOCKED)) refuse('文件已锁定，不能下载', 'osm.locked')
  return { url: file.previewUrl || file.thumbnail || '', filename: file.filename ?? '' }
})

const covers = 'folder rocket store people calendar chart clipboard coin gift globe idea school tools'.split(' ')
answer(codes.getProjectDefaultImages, () => covers.map(name => ({ url: `/static/imgs/covers/${name}.svg` })))
