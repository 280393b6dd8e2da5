/**
 * Formatted text as records keep it in one text field: the JSON text of a list whose first element is such an item. A
 * field that doesn't begin with "[" is a plain text.
 */
export interface RichItem {
  /** the editor's own document; without one the HTML is what there is */
  delta: { ops: { insert?: unknown; attributes?: Record<string, unknown> }[] } | null
  /** HTML */
  content: string
  /** ends with a line break */
  text: string
}

const isRecord = (value: unknown) => typeof value === 'object' && value !== null
/** The parts of a stored item that can be read, and whether all of them can. */
function readItem({ delta, content, text }: Partial<RichItem>) {
  const isDocument = Array.isArray(delta?.ops) && delta.ops.every(isRecord)
  const words = [content, text].map(part => (typeof part === 'string' ? part : undefined))
  return {
    item: { delta: isDocument ? delta : null, content: words[0], text: words[1] },
    isWhole: (isDocument || !delta) && (words[0] ?? '') === (content ?? '') && (words[1] ?? '') === (text ?? ''),
  }
}
function readFirst(stored?: string | null) {
  if (!stored?.startsWith('[')) return undefined
  try {
    const [first] = JSON.parse(stored) as (Partial<RichItem> | null)[]
    return first ? readItem(first) : undefined
  } catch {
    return undefined
  }
}

/** The first element of a stored list. */
export const firstItem = (stored?: string | null): Partial<RichItem> | undefined => readFirst(stored)?.item

/** A text that stands in HTML as it was typed. */
export const escaped = (text: string) => text.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;')

const ENTITIES: Record<string, string> = { amp: '&', lt: '<', gt: '>', quot: '"', nbsp: ' ' }
/** What is read of drawn HTML, line by line. */
export const wordsOf = (html: string) =>
  html
    .replace(/\n/g, '')
    .replace(/<br\s*\/?>|<\/(p|div|li|h\d|tr|pre|blockquote)>/gi, '\n')
    .replace(/<[^>]+>/g, '')
    .replace(/&(amp|lt|gt|quot|nbsp);/g, (_entity, name: string) => ENTITIES[name]!)
    .replace(/\n{2,}/g, '\n')
    .trim()

/** For an editor. A plain text becomes paragraphs, in which "a<b" stays what it says. */
export function readRich(stored?: string | null): RichItem {
  const { delta = null, content = '', text = '' } = firstItem(stored) ?? {}
  if (!stored || stored.startsWith('[')) return { delta, content, text }
  return { delta: null, content: `<p>${escaped(stored).replace(/\n/g, '</p><p>')}</p>`, text: stored }
}

export const writeRich = ({ delta, content, text }: RichItem) => JSON.stringify([{ type: 'txt', delta, content, text }])

/** A text as it came, or what can be read of it: whoever opens it would see nothing but a failure. */
export function textIn(given: unknown): string {
  const text = String(given)
  return readFirst(text)?.isWhole === false ? writeRich(readRich(text)) : text
}

/** The formatted text of plain lines, for records that no editor has written. */
export const richOf = (...lines: string[]) =>
  writeRich({
    delta: null,
    content: lines.map(line => `<p>${escaped(line)}</p>`).join(''),
    text: `${lines.join('\n')}\n`,
  })

/** Nothing that anybody would see. */
export const isEmptyHtml = (html?: string) => !html?.replace(/<br>|<\/?p>|\s/g, '')
