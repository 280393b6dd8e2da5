import { all, attribute, own } from '../office'
import { make } from './flatten'

/** How a section counts its pages. */
interface Counting {
  start?: number
  format: string
}
export function countingOf(section?: Element): Counting {
  const settings = own(section, 'pgNumType')
  const start = attribute(settings, 'start')
  return { start: start === undefined ? undefined : Number(start), format: attribute(settings, 'fmt') ?? 'decimal' }
}

/** A section without heads and feet of its own has those of the one before, or none: the reader of texts takes any. */
export function shareHeads(body: Document): void {
  const known = new Map<string, Element>()
  for (const section of all(body, 'sectPr')) {
    if (section.parentElement?.localName === 'sectPrChange') continue
    for (const name of ['headerReference', 'footerReference'])
      for (const type of ['first', 'even', 'default']) {
        const key = `${name} ${type}`
        const given = [...section.children].find(
          one => one.localName === name && (attribute(one, 'type') ?? 'default') === type,
        )
        if (given) known.set(key, given)
        else section.prepend(known.get(key)?.cloneNode(true) ?? make(section, name, { type, id: 'none' }))
      }
  }
}
