/*
 * Changes the borders of a parsed document in place. Neighbouring paragraphs whose frames are
 * equal lose the sides that meet, so that they look like one box, and border lines that name no
 * colour are given one. Frames are looked up through the styles, but the changes go into the
 * paragraphs' own properties.
 */
import { all, attribute, own } from '../office'
import { make } from './flatten'
import type { Styles } from './styles'

/** Paragraphs that follow each other with the same frame share it. */
export function joinFrames(tree: Document, { settingOf }: Styles): void {
  const said = (frame: Element) =>
    [...frame.children].map(one => `${one.localName}${[...one.attributes].map(({ value }) => value).join()}`).join()
  const without = (paragraph: Element, frame: Element, side: string) => {
    const properties = own(paragraph, 'pPr')!
    const copy = own(properties, 'pBdr') ?? properties.appendChild(paragraph.ownerDocument.importNode(frame, true))
    own(copy, side)?.remove()
    copy.append(make(paragraph, side, { val: 'nil' }))
  }
  // Frames are read and compared as texts before anything changes, since a side set to nil below
  // would make equal neighbours differ.
  const framed = all(tree, 'p').map(paragraph => [paragraph, settingOf(paragraph, 'pBdr')] as const)
  const texts = framed.map(([, frame]) => frame && said(frame))
  for (const [at, [paragraph, frame]] of framed.entries()) {
    const indent = frame && own(frame, 'left') && settingOf(paragraph, 'ind')
    const hanging = Number(attribute(indent, 'hanging') ?? 0)
    if (hanging) {
      // a frame goes around the first line, too
      own(paragraph, 'pPr', 'ind')?.remove()
      // Left 720 with hanging 360 becomes left 360 with hanging 0.
      const left = String(Number(attribute(indent, 'left') ?? 0) - hanging)
      own(paragraph, 'pPr')!.append(make(paragraph, 'ind', { left, hanging: '0' }))
    }
    const [next] = framed[at + 1] ?? []
    if (!frame || !next || paragraph.nextElementSibling !== next || texts[at] !== texts[at + 1]) continue
    const between = own(frame, 'between')
    // A real line between the two stays as this paragraph's bottom; the next one's top goes in
    // either case.
    if (!between || attribute(between) === 'nil') without(paragraph, frame, 'bottom')
    without(next, frame, 'top')
  }
}

/** A line without a colour is black, and the reader of texts leaves it out. */
export function colorLines(tree: Document): void {
  for (const name of ['pBdr', 'tblBorders', 'tcBorders'])
    for (const frame of all(tree, name))
      for (const line of frame.children)
        if (!attribute(line, 'color')) line.setAttributeNS(line.namespaceURI, 'w:color', 'auto')
}
