import type { default as Markdown, StateBlock } from 'markdown-it'
import { isDigit, times, type IsTimes } from '@/model/markdown'
import { isWebLink } from '../webLink'

// People calculate, measure and count in their messages. What may be meant so stays as they typed it, and whatever isn't
// listed here is no mark at all.

type Library = InstanceType<typeof Markdown>

const MARKS = [
  ...['heading', 'list', 'fence', 'table'],
  ...['newline', 'backticks', 'emphasis', 'link', 'image', 'linkify'],
]

const isWord = (sign = '') => /[\p{L}\p{N}]/u.test(sign)

/** "单价*数量*折扣" multiplies, too. Two stars are a mark inside a word. */
const isTimes: IsTimes = (before, after, stars) =>
  stars > 1 ? isDigit(before) && isDigit(after) : isWord(before) && isWord(after)

/** How deep a line stands, and the mark before it; numbers that a list would draw as others are none. */
function entryAt({ src, bMarks, eMarks }: StateBlock, line: number) {
  const text = src.slice(bMarks[line], eMarks[line])
  const [, space = '', bullet, dot] = /^(\s*)(?:([-*+])|(?:0|[1-9]\d{0,8})(\.))\s+\S/.exec(text) ?? /^(\s*)/.exec(text)!
  return { depth: space.length, mark: bullet ?? dot, isEmpty: !text.trim() }
}
/** "- 5 度" and "1986. 那年开的店" are no lists: it takes two lines. */
function isList(state: StateBlock, line: number, end: number) {
  const { depth, mark } = entryAt(state, line)
  function goesOn(step: number) {
    for (let at = line + step; at >= 0 && at < end; at += step) {
      const other = entryAt(state, at)
      if (!other.isEmpty && other.depth <= depth + 1) return other.depth >= depth && other.mark === mark
    }
    return false
  }
  return !!mark && (goesOn(1) || goesOn(-1))
}

export function readAsWritten(library: Library) {
  const { block, inline, renderer } = library
  const ruleOf = (name: string) => {
    block.ruler.enableOnly(name)
    return block.ruler.getRules('')[0]!
  }
  const [list, fence] = [ruleOf('list'), ruleOf('fence')]
  const alt = ['paragraph', 'reference', 'blockquote']
  block.ruler.at('list', (state, line, end, silent) => isList(state, line, end) && list(state, line, end, silent), {
    alt,
  })
  // only the name of a language stands beside the mark, and nothing else of that line would be drawn
  const isWritten: typeof fence = ({ src, bMarks, eMarks }, line) =>
    /^\s*[`~]+\s*\S*\s*$/.test(src.slice(bMarks[line], eMarks[line]))
  block.ruler.at('fence', (...at) => isWritten(...at) && fence(...at), { alt: [...alt, 'list'] })
  // what stands at the margin below a list isn't its last entry's
  const isOutdented: typeof list = ({ sCount, blkIndent }, line) => sCount[line]! < blkIndent
  block.ruler.after('list', 'outdented', isOutdented, { alt: ['paragraph'] })
  library.enable(['paragraph', ...MARKS])
  inline.ruler.at('times', times(isTimes))
  library.validateLink = link => isWebLink(link) || /^(mailto|tel):/i.test(link)
  renderer.rules.list_item_open = (tokens, index, options, _env, self) => {
    const item = tokens[index]!
    if (item.info) item.attrSet('value', item.info)
    return self.renderToken(tokens, index, options)
  }
}
