import { all, attribute, own } from '../office'
import { make } from './flatten'
import type { Styles } from './styles'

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
function alone(part: Element): Element {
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
  return middle
}

/** A tab that moves the rest of its line to the right or the middle grows; others lead to the next stop. */
export function writeTabs(tree: Document, styles: Styles): void {
  const stopsIn = (holder: Element): Stop[] =>
    [...(own(holder, 'pPr', 'tabs')?.children ?? [])].map(stop => ({
      at: Number(attribute(stop, 'pos')),
      kind: (attribute(stop) ?? 'left').replace(/^(start|num)$/, 'left'),
      isDotted: /dot|hyphen|underscore/i.test(attribute(stop, 'leader') ?? ''),
    }))
  const stopsOf = (paragraph: Element) => {
    // the nearest one says what becomes of a place
    const known = new Map([...styles.of(paragraph).reverse(), paragraph].flatMap(stopsIn).map(stop => [stop.at, stop]))
    return [...known.values()].filter(({ kind }) => !/^(clear|bar)$/.test(kind)).sort((one, other) => one.at - other.at)
  }
  for (const paragraph of all(tree, 'p')) {
    const tabs = all(paragraph, 'tab').filter(
      tab => tab.parentElement?.localName === 'r' && tab.closest('p') === paragraph,
    )
    if (!tabs.length) continue
    const stops = stopsOf(paragraph)
    // lists of contents end with a page number, whatever stands before it
    const skipped = stops.at(-1)?.isDotted ? stops.length - tabs.length : 0
    const kinds = tabs.map((_, at) => stops[at + skipped])
    const isSpread = kinds.some(stop => stop && stop.kind !== 'left')
    const indent = styles.settingOf(paragraph, 'ind')
    const inset = (name: string) => Number(attribute(indent, name) ?? 0)
    let reached = inset('left') + inset('firstLine') - inset('hanging')
    for (const [at, tab] of tabs.entries()) {
      const stop = kinds[at]
      if (stop && stop.kind !== 'left') {
        alone(tab)
        tab.replaceWith(make(tab, 't', {}, stop.isDotted ? DOTTED : SPREAD))
      } else if (stop && !isSpread && stop.at > reached && paragraph.textContent.length < SHORT) {
        const run = alone(tab)
        const look = own(run, 'rPr') ?? make(run, 'rPr')
        own(look, 'rStyle')?.remove()
        look.append(make(run, 'rStyle', { val: `stop-${stop.at - reached}` }))
        run.prepend(look)
        reached = stop.at
        tab.remove()
      } else tab.replaceWith(make(tab, 't', {}, '\t'))
    }
  }
}
/** In a text of several lines, nobody knows beforehand where a tab stands. */
const SHORT = 50
/** Stand for tabs that grow, until the line is drawn. */
export const [SPREAD, DOTTED] = ['\ufdd4', '\ufdd5']
