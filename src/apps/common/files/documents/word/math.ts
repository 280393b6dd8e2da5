import { all, attribute, own } from '../office'
import { make } from './flatten'

/** What stands over a letter is written as a mark that joins it, which browsers put beside it. */
const ACCENTS: Record<string, string> = {
  ...{ '\u0302': '^', '\u0303': '~', '\u0304': '¯', '\u0305': '¯', '\u0307': '˙', '\u0308': '¨', '\u20d7': '→' },
}

const renamed = (element: Element, name: string, ...inside: (Element | undefined)[]) => {
  const made = make(element, name, {}, ...inside.filter(one => !!one))
  element.replaceWith(made)
  return made
}
const settings = (like: Element, name: string, given: Record<string, string>) =>
  make(like, `${name}Pr`, {}, ...Object.entries(given).map(([key, val]) => make(like, key, { val })))

/** Says formulas by the parts that the reader of texts knows, since it leaves out the others with all that is in them. */
export function tidyMath(tree: Document): void {
  if (!all(tree, 'oMath').length) return
  for (const both of all(tree, 'sSubSup')) {
    const lower = make(both, 'sSub', {}, ...[own(both, 'e'), own(both, 'sub')].filter(one => !!one))
    renamed(both, 'sSup', make(both, 'e', {}, lower), own(both, 'sup'))
  }
  for (const accent of all(tree, 'acc')) {
    const sign = attribute(own(accent, 'accPr', 'chr')) ?? '\u0302'
    const over = settings(accent, 'groupChr', { chr: ACCENTS[sign] ?? sign, vertJc: 'bot' })
    renamed(accent, 'groupChr', over, own(accent, 'e'))
  }
  for (const limit of all(tree, 'limUpp'))
    renamed(limit, 'groupChr', settings(limit, 'groupChr', { vertJc: 'bot' }), own(limit, 'e'), own(limit, 'lim'))
  for (const name of ['borderBox', 'phant']) for (const box of all(tree, name)) renamed(box, 'box', own(box, 'e'))
  for (const fraction of all(tree, 'f')) {
    if (attribute(own(fraction, 'fPr', 'type')) !== 'noBar') continue
    const parts = ['num', 'den'].map(name => make(fraction, 'e', {}, ...(own(fraction, name)?.childNodes ?? [])))
    renamed(fraction, 'eqArr', ...parts)
  }
  for (const group of all(tree, 'd')) {
    const between = attribute(own(group, 'dPr', 'sepChr')) ?? '|'
    for (const part of [...group.children].filter(({ localName }) => localName === 'e').slice(1))
      if (between) part.prepend(make(part, 'r', {}, make(part, 't', {}, between)))
  }
  // it looks into settings that needn't be there
  for (const name of ['d', 'groupChr', 'bar'])
    for (const one of all(tree, name)) if (!own(one, `${name}Pr`)) one.prepend(settings(one, name, {}))
}
