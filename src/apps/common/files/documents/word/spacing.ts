import { all, attribute, own } from '../office'
import { make } from './flatten'

/** Fonts ask for that much room above and below their letters; the reader of texts counts a line as high as its letters. */
const NATURAL = 1.2

/** Says all distances between lines as parts of their letters' height, so that larger ones keep their room. */
export function spaceLines(tree: Document): void {
  for (const spacing of all(tree, 'spacing')) {
    const line = Number(attribute(spacing, 'line') ?? 0)
    const rule = attribute(spacing, 'lineRule') ?? 'auto'
    if (!line || rule === 'exact') continue
    const holder = spacing.parentElement!.parentElement!
    const size = Number(attribute(all(holder, 'sz')[0]) ?? 21) / 2
    const share = rule === 'auto' ? (line / 240) * NATURAL : Math.max(NATURAL, line / 20 / size)
    const space = spacing.namespaceURI
    spacing.setAttributeNS(space, 'w:line', String(Math.round(share * 240)))
    spacing.setAttributeNS(space, 'w:lineRule', 'auto')
  }
}

interface Stop {
  at: number
  kind: string
  isDotted: boolean
}

/** Gives a part of a run one of its own. */
function alone(part: Element) {
  const run = part.parentElement!
  const half = () => {
    const made = run.cloneNode(false) as Element
    const look = own(run, 'rPr')
    if (look) made.append(look.cloneNode(true))
    return made
  }
  const [middle, rest] = [half(), half()]
  while (part.nextSibling) rest.append(part.nextSibling)
  middle.append(part)
  run.after(middle, rest)
}

/** A tab that moves the rest of its line to the right or the middle grows; others lead to the next stop. */
export function writeTabs(tree: Document, styles?: Document): void {
  const styled = new Map(styles ? all(styles, 'style').map(one => [attribute(one, 'styleId'), one]) : [])
  const stopsOf = (settings: Element | undefined, depth = 0): Stop[] => {
    const style = styled.get(attribute(own(settings, 'pStyle') ?? own(settings?.parentElement ?? undefined, 'basedOn')))
    const inherited = style && depth < 9 ? stopsOf(own(style, 'pPr') ?? make(style, 'pPr'), depth + 1) : []
    const given = [...(own(settings, 'tabs')?.children ?? [])].map(stop => ({
      at: Number(attribute(stop, 'pos')),
      kind: attribute(stop) ?? 'left',
      isDotted: /dot|hyphen|underscore/i.test(attribute(stop, 'leader') ?? ''),
    }))
    const all = [...inherited.filter(({ at }) => !given.some(one => one.at === at)), ...given]
    return all.filter(({ kind }) => !/^(clear|bar)$/.test(kind)).sort((one, other) => one.at - other.at)
  }
  for (const paragraph of all(tree, 'p')) {
    const tabs = all(paragraph, 'tab').filter(
      tab => tab.parentElement?.localName === 'r' && tab.closest('p') === paragraph,
    )
    if (!tabs.length) continue
    const stops = stopsOf(own(paragraph, 'pPr'))
    // lists of contents end with a page number, whatever stands before it
    const skipped = stops.at(-1)?.isDotted ? stops.length - tabs.length : 0
    for (const [at, tab] of tabs.entries()) {
      const stop = stops[at + skipped]
      const isSpread = /^(right|end|center|decimal)$/.test(stop?.kind ?? '')
      const text = make(tab, 't', {}, isSpread ? (stop!.isDotted ? DOTTED : SPREAD) : '\t')
      if (isSpread) alone(tab)
      tab.replaceWith(text)
    }
  }
}
/** Stand for tabs that grow, until the line is drawn. */
export const [SPREAD, DOTTED] = ['\ufdd4', '\ufdd5']
