import { Most } from '../src/model/sizes'
import { refuse } from './answers'

const LINES = new Set(['title', 'name', 'filename', 'remarkName', 'unit'])
const TEXTS = new Set(['remark', 'description', 'question', 'summary', 'addition'])
const PEOPLE = new Set(['phoneList', 'personList'])

/** Older texts hold their pictures, and can still be saved. */
const PICTURES = /data:image\/[\w+.-]+;base64,[\w+/=]+/g

function checkText(text: string, field: string) {
  const most = LINES.has(field) ? Most.line : TEXTS.has(field) ? Most.text : Most.document
  const what = field === 'title' ? '标题' : '内容'
  if (text.length > most && text.replace(PICTURES, '').length > most) refuse(`${what}不能超过${most}字`, 'tooLong')
}

/** Looks through what came in before anybody works with it: a single record out of measure would stop everybody's. */
export function checkSizes(value: unknown, field = '', layer = 0) {
  if (typeof value === 'string') return checkText(value, field)
  // the database would hand a larger one back as another type
  if (typeof value === 'number' && Math.abs(value) > Number.MAX_SAFE_INTEGER) refuse('数字过大', 'tooLarge')
  if (typeof value !== 'object' || value === null) return
  if (layer > Most.layers) refuse('内容层级过多', 'tooDeep')
  const inside = Object.entries(value)
  const most = PEOPLE.has(field) ? Most.people : Most.entries
  if (inside.length > most) refuse(`一次最多${most}项`, 'tooMany')
  for (const [name, one] of inside) checkSizes(one, Array.isArray(value) ? field : name, layer + 1)
}
