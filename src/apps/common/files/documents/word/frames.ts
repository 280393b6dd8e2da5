import { all, attribute, own } from '../office'
import { make } from './flatten'

/** Paragraphs that follow each other with the same frame share it. */
export function joinFrames(tree: Document, styles?: Document): void {
  const styled = new Map(styles ? all(styles, 'style').map(one => [attribute(one, 'styleId'), one]) : [])
  const frameOf = (paragraph: Element): Element | undefined => {
    const direct = own(paragraph, 'pPr', 'pBdr')
    let style = styled.get(attribute(own(paragraph, 'pPr', 'pStyle')))
    for (let depth = 0; !direct && style && depth < 9; depth++) {
      const found = own(style, 'pPr', 'pBdr')
      if (found) return found
      style = styled.get(attribute(own(style, 'basedOn')))
    }
    return direct
  }
  const said = (frame: Element) =>
    [...frame.children].map(one => `${one.localName}${[...one.attributes].map(({ value }) => value).join()}`).join()
  const without = (paragraph: Element, frame: Element, side: string) => {
    const properties = own(paragraph, 'pPr')!
    const copy = own(properties, 'pBdr') ?? properties.appendChild(paragraph.ownerDocument.importNode(frame, true))
    own(copy, side)?.remove()
    copy.append(make(paragraph, side, { val: 'nil' }))
  }
  const framed = all(tree, 'p').map(paragraph => [paragraph, frameOf(paragraph)] as const)
  const texts = framed.map(([, frame]) => frame && said(frame))
  for (const [at, [paragraph, frame]] of framed.entries()) {
    const [next] = framed[at + 1] ?? []
    if (!frame || !next || paragraph.nextElementSibling !== next || texts[at] !== texts[at + 1]) continue
    const between = own(frame, 'between')
    if (!between || attribute(between) === 'nil') without(paragraph, frame, 'bottom')
    without(next, frame, 'top')
  }
}

/** Text flows around a table that was moved, but a phone's page has room for that beside narrow ones alone. */
export function settleTables(tree: Document): void {
  for (const place of all(tree, 'tblpPr')) {
    const table = place.closest('tbl')!
    const width = all(own(table, 'tblGrid') ?? table, 'gridCol').reduce(
      (sum, one) => sum + Number(attribute(one, 'w')),
      0,
    )
    const isRight = attribute(place, 'tblpXSpec') === 'right' || Number(attribute(place, 'tblpX') ?? 0) > 4000
    if (!isRight && width < 5000) continue
    const settings = place.parentElement!
    const side = attribute(place, 'tblpXSpec') === 'center' ? 'center' : isRight ? 'right' : undefined
    if (side) {
      own(settings, 'jc')?.remove()
      settings.append(make(table, 'jc', { val: side }))
    }
    place.remove()
  }
}
