import { CHANGED, isSame, mergedChoices } from '@/model/based'
import { refuse } from './answers'

const told = (words: string, part = '') => (words ? `${part}已被他人改为“${words}”` : `${part}已被他人清空`)

/**
 * What becomes of words that are too short to join two versions of them: whoever comes second is told, and may keep his own
 * by saying that he knows the other's. What is chosen by its id has a name for him.
 */
export function rewritten(stored = '', wanted: string, known?: string, name = stored): string {
  if (known === undefined || known === stored) return wanted
  if (wanted === known || wanted === stored) return stored
  return refuse(told(name), CHANGED, stored)
}

/** What people call the parts of a record, and the fields that each has there. */
export type Parts<Fields> = [name: string, ...fields: (keyof Fields)[]][]
const listOf = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])

/**
 * The same for a record that is saved as a whole: whoever comes second is told of each part that he would replace. Choices
 * and switches are joined, and what he didn't touch stays as it is.
 */
export function rewrittenParts<Fields extends object>(
  stored: Partial<Fields>,
  wanted: Fields,
  known: Partial<Fields> | undefined,
  parts: Parts<Fields>,
  wordsOf = (values: unknown[]) => String(values.at(-1) ?? ''),
): Fields {
  if (!known) return wanted
  const merged = { ...wanted }
  const replaced: Partial<Fields> = {}
  const words: string[] = []
  for (const [name, ...fields] of parts) {
    const isAs = (one: Partial<Fields>, other: Partial<Fields>) => fields.every(key => isSame(one[key], other[key]))
    const now = Object.fromEntries(fields.map(key => [key, stored[key] ?? wanted[key]])) as Partial<Fields>
    const [field] = fields as [keyof Fields]
    if (isAs(wanted, known)) Object.assign(merged, now)
    else if (Array.isArray(wanted[field]))
      Object.assign(merged, { [field]: mergedChoices(listOf(known[field]), wanted[field], listOf(stored[field])) })
    else if (!isAs(wanted, now) && !isAs(known, now)) {
      words.push(told(wordsOf(fields.map(key => now[key])), name))
      Object.assign(replaced, now)
    }
  }
  if (words.length) refuse(words.join('，'), CHANGED, JSON.stringify(replaced))
  return merged
}
