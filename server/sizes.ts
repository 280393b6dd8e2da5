import { Most } from '@/model/sizes'
import { refuse } from './answers'
import type { Db } from './db'
import { isInTexts } from './features/files/fileHolders'

const LINES = new Set(['title', 'name', 'filename', 'remarkName', 'unit'])
const TEXTS = new Set(['remark', 'description', 'question', 'summary', 'addition'])
/** What somebody has chosen, and the server goes through one by one. */
const CHOSEN = new Set(
  `phoneList personList ownerList userList teamMemberList moveList copyList referList messageList receivals uploaded
  deleted bulkAdd bulkDel acls`.split(/\s+/),
)

/** Older texts hold their pictures, and can still be saved. */
const PICTURES = /data:image\/[\w+.-]+;base64,[\w+/=]+/g

function checkText(text: string, field: string) {
  const most = LINES.has(field) ? Most.line : TEXTS.has(field) ? Most.text : Most.document
  const what = field === 'title' ? '标题' : '内容'
  if (text.length > most && text.replace(PICTURES, '').length > most) refuse(`${what}不能超过${most}字`, 'tooLong')
}

/** Those that stand in a text as pictures, and not as words. */
const DRAWN = /(?<=image\\*":\\*"|src=\\*["'])data:image\/[\w+.-]+;base64,[\w+/=]+/g

/**
 * Pictures go as files. One inside a text would be loaded by everybody who opens the event, so no text may bring one along
 * that isn't in any yet.
 */
export function checkPictures(db: Db, value: unknown) {
  if (typeof value === 'string') {
    if (!value.includes(';base64,')) return
    for (const picture of new Set(value.match(DRAWN)))
      if (!isInTexts(db, picture)) refuse('图片请作为附件添加，不能放在文字里', 'pictureInText')
  } else if (typeof value === 'object' && value !== null)
    for (const [name, one] of Object.entries(value)) if (name !== '_base') checkPictures(db, one)
}

/** Looks through what came in before anybody works with it: a single record out of measure would stop everybody's. */
export function checkSizes(value: unknown, field = '', layer = 0) {
  if (typeof value === 'string') return checkText(value, field)
  // the database would hand a larger one back as another type
  if (typeof value === 'number' && Math.abs(value) > Number.MAX_SAFE_INTEGER) refuse('数字过大', 'tooLarge')
  if (typeof value !== 'object' || value === null) return
  if (layer > Most.layers) refuse('内容层级过多', 'tooDeep')
  const inside = Object.entries(value)
  const most = CHOSEN.has(field) ? Most.people : Most.entries
  if (inside.length > most) refuse(`一次最多${most}项`, 'tooMany')
  for (const [name, one] of inside) checkSizes(one, Array.isArray(value) ? field : name, layer + 1)
}
