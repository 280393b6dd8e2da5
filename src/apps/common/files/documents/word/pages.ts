import { all, attribute, isOn, own } from '../office'
import { make } from './flatten'
import { countingOf } from './sections'

const SEEN = /^(t|delText|drawing|pict|object|tab|noBreakHyphen|footnoteReference)$/
const isPageEnd = (one: Element) => one.localName === 'br' && attribute(one, 'type') === 'page'

/** Whether something is seen in a paragraph before or after one of its marks. */
function isSeen(paragraph: Element, mark: Element, side: 'before' | 'after') {
  const where = side === 'after' ? Node.DOCUMENT_POSITION_FOLLOWING : Node.DOCUMENT_POSITION_PRECEDING
  return all(paragraph, '*').some(
    one =>
      SEEN.test(one.localName) &&
      (one.localName !== 't' || !!one.textContent) &&
      !!(mark.compareDocumentPosition(one) & where),
  )
}

/** Cuts a paragraph in two behind a mark inside one of its runs. The second half goes on as the first one did. */
function cut(paragraph: Element, mark: Element): Element {
  let rest = mark
  for (let part = mark.parentElement!; ; part = part.parentElement!) {
    const half = part.cloneNode(false) as Element
    const settings = own(part, part.localName === 'p' ? 'pPr' : 'rPr')
    if (settings) half.append(settings.cloneNode(true))
    while (rest.nextSibling) half.append(rest.nextSibling)
    part.after(half)
    if (part === paragraph) break
    rest = part
  }
  const second = paragraph.nextElementSibling!
  const indent = own(second, 'pPr', 'ind')
  for (const { localName, name } of [...(indent?.attributes ?? [])])
    if (/^(firstLine|hanging)/.test(localName)) indent!.removeAttribute(name)
  own(paragraph, 'pPr', 'sectPr')?.remove()
  return second
}

/** From which page to which one a drawn page goes, since some blocks can't be parted here, and how they are counted. */
export interface PageRange {
  first: number
  last: number
  format: string
}

/** How many pages a table ends by itself. A row that goes on says so in each of its cells. */
function endsIn(table: Element): number {
  const counts = all(table, 'tr').map(row => {
    const cells = [...row.children].map(cell => all(cell, 'lastRenderedPageBreak').length)
    return row.closest('tbl') === table ? Math.max(0, ...cells) : 0
  })
  return counts.reduce((sum, count) => sum + count, 0)
}

/**
 * Says where pages begin in one way alone: before a paragraph. Programs note it by marks inside of texts, some of them twice,
 * which made empty pages. Answers the pages, and whether the program that wrote it noted where they ended.
 */
export function markPages(body: Document, styles?: Document): { pages: PageRange[]; isNoted: boolean } {
  const root = all(body, 'body')[0]!
  const begins = new Set<Element>()
  const blocks = () => [...root.children]
  const broken = new Set<string>()
  for (const style of styles ? all(styles, 'style') : []) {
    const mark = own(style, 'pPr', 'pageBreakBefore')
    if (isOn(mark)) broken.add(attribute(style, 'styleId')!)
    mark?.remove()
  }
  for (const block of blocks()) {
    const settings = own(block, 'pPr')
    const mark = own(settings, 'pageBreakBefore')
    if (mark ? isOn(mark) : broken.has(attribute(own(settings, 'pStyle')) ?? '')) begins.add(block)
    mark?.remove()
  }
  const noted = all(body, 'lastRenderedPageBreak')
  const within = new Map<Element, number>()
  for (const table of blocks().filter(({ localName }) => localName === 'tbl')) {
    const [first] = all(table, 'lastRenderedPageBreak')
    if (!first) continue
    const isNew = !isSeen(table, first, 'before')
    if (isNew) begins.add(table)
    within.set(table, endsIn(table) - (isNew ? 1 : 0))
  }
  let parted: Element | undefined
  for (const mark of [...all(body, 'br').filter(isPageEnd), ...noted]) {
    const block = blocks().find(one => one.contains(mark))
    if (block?.localName === 'p' && mark.closest('p') === block) {
      const [before, after] = [isSeen(block, mark, 'before'), isSeen(block, mark, 'after')]
      if (before && after && isPageEnd(mark)) begins.add(cut(block, mark))
      else if (!before && after) begins.add(block)
      else if (parted === block) within.set(block, (within.get(block) ?? 0) + 1)
      else if (block.nextElementSibling) begins.add(block.nextElementSibling)
      if (before && after && !isPageEnd(mark)) parted = block
    }
    mark.remove()
  }
  // a section says by its own settings how it begins
  const sections = all(root, 'sectPr').filter(
    one => one.parentElement === root || one.closest('pPr')?.parentElement?.parentElement === root,
  )
  for (const [at, section] of sections.entries()) {
    const next = blocks().find(one => one.contains(section))?.nextElementSibling
    const type = attribute(own(sections[at + 1], 'type')) ?? 'nextPage'
    if (next && next !== section && !/continuous|nextColumn/.test(type)) begins.add(next)
  }
  begins.delete(root.firstElementChild!)
  const pages: PageRange[] = []
  let section = 0
  let isNew = true
  for (const block of blocks()) {
    const { start, format } = countingOf(sections[section])
    if (!pages.length || (begins.has(block) && block.localName !== 'sectPr')) {
      const first = (isNew ? start : undefined) ?? (pages.at(-1)?.last ?? 0) + 1
      pages.push({ first, last: first, format })
    }
    pages.at(-1)!.last += within.get(block) ?? 0
    isNew = !!sections[section] && block.contains(sections[section]!)
    if (isNew) section++
  }
  for (const block of begins) {
    if (block.localName === 'sectPr') continue
    let first = block
    if (block.localName !== 'p') {
      // only before a paragraph a page can begin
      const line = make(block, 'spacing', { before: '0', after: '0', line: '20', lineRule: 'exact' })
      first = make(block, 'p', {}, make(block, 'pPr', {}, line))
      block.before(first)
    }
    const settings = own(first, 'pPr') ?? make(first, 'pPr')
    first.prepend(settings)
    settings.append(make(first, 'pageBreakBefore'))
  }
  return { pages, isNoted: !!noted.length }
}
