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

/** The first element of a stored list. */
export function firstItem(stored?: string | null): Partial<RichItem> | undefined {
  if (!stored?.startsWith('[')) return undefined
  try {
    return (JSON.parse(stored) as Partial<RichItem>[])[0] ?? undefined
  } catch {
    return undefined
  }
}

const escaped = (text: string) => text.replace(/&/g, '&amp;').replace(/</g, '&lt;').replace(/>/g, '&gt;')

/** For an editor. A plain text becomes paragraphs, in which "a<b" stays what it says. */
export function readRich(stored?: string | null): RichItem {
  const { delta = null, content = '', text = '' } = firstItem(stored) ?? {}
  if (!stored || stored.startsWith('[')) return { delta, content, text }
  return { delta: null, content: `<p>${escaped(stored).replace(/\n/g, '</p><p>')}</p>`, text: stored }
}

export const writeRich = ({ delta, content, text }: RichItem) => JSON.stringify([{ type: 'txt', delta, content, text }])

/** The formatted text of plain lines, for records that no editor has written. */
export const richOf = (...lines: string[]) =>
  writeRich({
    delta: null,
    content: lines.map(line => `<p>${escaped(line)}</p>`).join(''),
    text: `${lines.join('\n')}\n`,
  })

/** Nothing that anybody would see. */
export const isEmptyHtml = (html?: string) => !html?.replace(/<br>|<\/?p>|\s/g, '')
