import { strFromU8, strToU8 } from 'fflate'

/** The parts of an office paper, by their paths in it. */
export type Parts = Record<string, Uint8Array>

// Programs choose their own prefixes, and some papers have namespaces of their own, so only the names behind them count.
export const all = (tree: Document | Element, name: string) => [...tree.getElementsByTagNameNS('*', name)]
export const own = (element: Element | undefined, ...path: string[]) =>
  path.reduce<Element | undefined>(
    (found, name) => found && [...found.children].find(({ localName }) => localName === name),
    element,
  )
export const attribute = (element: Element | undefined, name = 'val') =>
  [...(element?.attributes ?? [])].find(({ localName }) => localName === name)?.value
/** Whether something that is on by being there isn't switched off again. */
export const isOn = (element?: Element) => !!element && !/^(0|false|off|none)$/.test(attribute(element) ?? '1')

export const readPart = (parts: Parts, path: string) =>
  parts[path] && new DOMParser().parseFromString(strFromU8(parts[path]), 'text/xml')
export const writePart = (parts: Parts, path: string, tree: Document) =>
  (parts[path] = strToU8(new XMLSerializer().serializeToString(tree)))

/** What a part names, by its own names for it. */
export function relationsOf(parts: Parts, path: string): Map<string, string> {
  const folder = path.slice(0, path.lastIndexOf('/') + 1)
  const tree = readPart(parts, `${folder}_rels/${path.slice(folder.length)}.rels`)
  const inside = tree ? all(tree, 'Relationship').filter(one => attribute(one, 'TargetMode') !== 'External') : []
  return new Map(
    inside.map(one => [
      attribute(one, 'Id') ?? '',
      decodeURIComponent(new URL(attribute(one, 'Target') ?? '', `file:///${folder}`).pathname.slice(1)),
    ]),
  )
}
