import { Most } from '@/model/sizes'
import { refuse } from '../../answers'

/** A draft's text is a list with indented sublists; whoever corrects it may also write headings or bare lines. */
export interface OutlineNode {
  title: string
  children: OutlineNode[]
}

interface Line {
  depth: number
  text: string
}
const NUMBER = /^(\d{1,3})(?:[.)]\s+|、\s*(?!\d))(?=\S)/
const OTHER = /^(?:[-*+]|#{1,6})\s+(?=\S)/

/** The next line of the same list. What stands deeper belongs to one of its lines. */
function neighbour(lines: Line[], at: number, step: number) {
  const { depth } = lines[at]!
  let next = at + step
  while ((lines[next]?.depth ?? 0) > depth) next += step
  const found = lines[next]
  return found?.depth === depth ? found.text : ''
}

/**
 * The one mark before a title. People correct the text as it stands here, where no sign can be escaped, so a number is
 * one only beside the next one: "1986. 那年开的店" is a title.
 */
function markOf(lines: Line[], at: number): string {
  const { text } = lines[at]!
  const numberOf = (line: string) => Number(NUMBER.exec(line)?.[1] ?? NaN)
  const isCounted = [-1, 1].some(step => numberOf(neighbour(lines, at, step)) === numberOf(text) + step)
  if (isCounted) return NUMBER.exec(text)![0]
  return OTHER.exec(text)?.[0] ?? ''
}

/** Headings hold what follows them, and each line holds the ones that stand further in. */
export function readOutline(text: string): OutlineNode[] {
  const lines = text.split('\n').flatMap((line): Line[] => {
    const [, space = '', words = ''] = /^(\s*)(.*?)\s*$/.exec(line)!
    return words ? [{ depth: space.replace(/\t/g, '    ').length, text: words }] : []
  })
  if (lines.length > Most.copies) refuse(`一次最多${Most.copies}项`, 'tooMany')
  const roots: OutlineNode[] = []
  const above: { depth: number; node: OutlineNode }[] = []
  lines.forEach((line, at) => {
    const mark = markOf(lines, at)
    // headings stand left of every other line
    const depth = mark.startsWith('#') ? mark.trim().length - 10 : line.depth
    while (above.length && above.at(-1)!.depth >= depth) above.pop()
    const node = { title: line.text.slice(mark.length), children: [] }
    ;(above.at(-1)?.node.children ?? roots).push(node)
    above.push({ depth, node })
  })
  return roots
}

export const inOneLine = (text: string) => text.trim().replace(/\s*\n\s*/g, ' ')

export const writeOutline = (nodes: OutlineNode[], indent = ''): string =>
  nodes
    .map(({ title, children }) => `${indent}- ${inOneLine(title)}\n${writeOutline(children, `${indent}  `)}`)
    .join('')

/** For lists that have one level. */
export const flatTitles = (nodes: OutlineNode[]): string[] =>
  nodes.flatMap(({ title, children }) => [title, ...flatTitles(children)])
