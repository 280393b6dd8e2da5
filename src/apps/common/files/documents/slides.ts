import { unzipSync, zipSync, type Unzipped } from 'fflate'

const parse = (part?: Uint8Array) => new DOMParser().parseFromString(new TextDecoder().decode(part), 'text/xml')
const tagsIn = (tree: Document, name: string) => [...tree.getElementsByTagNameNS('*', name)]

/** What a part of the file names, by its own name for it. */
function namedBy(parts: Unzipped, path: string): Map<string, string> {
  const folder = path.slice(0, path.lastIndexOf('/') + 1)
  const tree = parse(parts[`${folder}_rels/${path.slice(folder.length)}.rels`])
  return new Map(
    tagsIn(tree, 'Relationship').map(one => [
      one.getAttribute('Id') ?? '',
      new URL(one.getAttribute('Target') ?? '', `file:///${folder}`).pathname.slice(1),
    ]),
  )
}

const PRESENTATION = 'ppt/presentation.xml'
const POINTS = 9525
/** A layout names its master, and that one all layouts that it has. */
const isBehind = (path: string) => /^ppt\/slide(Layout|Master)s\//.test(path)

export interface Slides {
  width: number
  height: number
  paths: string[]
  /** a file that has this slide alone, with what belongs to it */
  partWith(path: string): ArrayBuffer
}

/** Hundreds of slides take a phone half a minute, so each becomes a small file of its own, which is soon drawn. */
export function openSlides(bytes: ArrayBuffer): Slides {
  const file = new Uint8Array(bytes)
  const parts = unzipSync(file, { filter: ({ name }) => name === PRESENTATION || name.endsWith('.rels') })
  const tree = parse(parts[PRESENTATION])
  const named = namedBy(parts, PRESENTATION)
  const paths = tagsIn(tree, 'sldId').flatMap(slide => named.get(slide.getAttribute('r:id') ?? '') ?? [])
  if (!paths.length) throw new Error('no slides')
  const sizeOf = (name: string) => Number(tagsIn(tree, 'sldSz')[0]?.getAttribute(name)) / POINTS
  return {
    width: sizeOf('cx') || 960,
    height: sizeOf('cy') || 540,
    paths,
    partWith(path) {
      const wanted = new Set([path])
      for (const one of wanted)
        if (one === path || isBehind(one))
          for (const next of namedBy(parts, one).values())
            if (one === path || !next.startsWith('ppt/slideLayouts/')) wanted.add(next)
      const isWanted = ({ name }: { name: string }) =>
        wanted.has(name) || name.startsWith('ppt/theme/') || name === PRESENTATION || name.endsWith('.rels')
      return zipSync(unzipSync(file, { filter: isWanted }), { level: 0 }).buffer as ArrayBuffer
    },
  }
}
