/** A draft's text is a list with indented sublists; whoever corrects it may also write headings or bare lines. */
export interface OutlineNode {
  title: string
  children: OutlineNode[]
}

const LINE = /^(\s*)(?:(#{1,6})\s+|[-*+]\s+(?:\[[ x]\]\s*)?|\d+[.、)]\s*)?(.*)$/i

const widthOf = (space: string) => space.replace(/\t/g, '    ').length
const plain = (text: string) => text.replace(/(\*\*|__|`)(.+?)\1/g, '$2').trim()

/** Headings hold what follows them, and each line holds the ones that stand further in. */
export function readOutline(text: string): OutlineNode[] {
  const roots: OutlineNode[] = []
  const above: { depth: number; node: OutlineNode }[] = []
  for (const line of text.split('\n')) {
    const [, space = '', heading, title = ''] = LINE.exec(line.trimEnd()) ?? []
    if (!plain(title)) continue
    // headings stand left of every other line
    const depth = heading ? heading.length - 10 : widthOf(space)
    while (above.length && above.at(-1)!.depth >= depth) above.pop()
    const node = { title: plain(title), children: [] }
    ;(above.at(-1)?.node.children ?? roots).push(node)
    above.push({ depth, node })
  }
  return roots
}

export const writeOutline = (nodes: OutlineNode[], indent = ''): string =>
  nodes.map(({ title, children }) => `${indent}- ${title}\n${writeOutline(children, `${indent}  `)}`).join('')

/** For lists that have one level. */
export const flatTitles = (nodes: OutlineNode[]): string[] =>
  nodes.flatMap(({ title, children }) => [title, ...flatTitles(children)])
