import highlighter from 'highlight.js/lib/common'
import { escaped } from '@/model/richText'

const inAttribute = (text: string) => escaped(text).replace(/"/g, '&quot;')

/** Marks may reach over several lines, and each line is drawn for itself: it closes them, and the next opens them again. */
export function splitMarks(html: string): string[] {
  let open: string[] = []
  return html.split('\n').map(line => {
    const begin = open.join('')
    for (const [tag] of line.matchAll(/<[^>]*>/g)) open = tag === '</span>' ? open.slice(0, -1) : [...open, tag]
    return begin + line + '</span>'.repeat(open.length)
  })
}

/** A text that grows is drawn again and again, and finding out a block's language takes long. */
const known = new Map<string, string>()
const MOST = 50

function linesOf(code: string) {
  const found = known.get(code)
  if (found !== undefined) return found
  const lines = splitMarks(highlighter.highlightAuto(code).value)
  const drawn = lines.flatMap((line, n) => (code.split('\n')[n]?.trim() ? `<li>${line}</li>` : [])).join('')
  if (known.size >= MOST) known.clear()
  known.set(code, drawn)
  return drawn
}

/** A block of code with its lines numbered. Empty ones aren't drawn, but are copied with the rest. */
export function drawCode(tokens: { content: string; info: string }[], index: number) {
  const { content, info } = tokens[index]!
  return `<div class="code-panel"><div class="code-head"><span>${escaped(info.trim().split(/\s/)[0]!)}</span>
<button class="copy-btn" data-code="${inAttribute(content)}">复制代码</button></div><pre class="hljs"><ol>${linesOf(content)}</ol></pre></div>`
}
