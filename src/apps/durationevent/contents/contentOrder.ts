/**
 * Contents stand in the order of a number, of which any may be given: a moved or new one gets the middle of its new
 * neighbours, and nothing else is renumbered.
 */
const STEP = 10
const between = (before: number, after: number) => (before + after) / 2

interface Placed {
  index?: number
}
const indexOf = ({ index = 0 }: Placed) => index

/** The number of an item that moves to the place of a neighbour. */
export function movedIndex(items: Placed[], from: number, to: number): number {
  if (to <= 0) return indexOf(items[0]!) - STEP
  if (to >= items.length - 1) return indexOf(items.at(-1)!) + STEP
  return from < to
    ? between(indexOf(items[to]!), indexOf(items[to + 1]!))
    : between(indexOf(items[to - 1]!), indexOf(items[to]!))
}

/**
 * The number of a new content. Kinds with a position stand before those with a higher one, and before those without.
 * `positionOf` answers 0 for none.
 */
export function newIndex<Link extends Placed>(links: Link[], position: number, positionOf: (link: Link) => number) {
  if (!links.length) return 1
  const next = links.findIndex(link => !positionOf(link) || positionOf(link) > position)
  if (next < 0) return indexOf(links.at(-1)!) + STEP
  return next ? between(indexOf(links[next - 1]!), indexOf(links[next]!)) : indexOf(links[0]!) - STEP
}
