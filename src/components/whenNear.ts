interface Far {
  draw(): void
  scroller: Element
}
/** Parts that nobody has come near yet. */
const far = new Map<Element, Far>()
/** Those that are near now. Who scrolls on fast leaves some behind before their turn comes. */
const near = new Set<Element>()
const observers = new WeakMap<Element, IntersectionObserver>()

/** In px/ms. Who scrolls faster reads only what stands in the places. */
const READABLE = 0.9
let frame = 0
const latest = new WeakMap<Element, { top: number; at: number }>()

function speedOf(scroller: Element) {
  const now = { top: scroller.scrollTop, at: performance.now() }
  const { top, at } = latest.get(scroller) ?? now
  latest.set(scroller, now)
  return Math.abs(now.top - top) / Math.max(1, now.at - at)
}

/** One a frame, so that scrolling stays smooth. */
function drawNext() {
  // the row that somebody holds passes the others by their heights
  const place = [...near].find(each => !each.closest('.drag-running'))
  const next = place && far.get(place)
  if (next && speedOf(next.scroller) <= READABLE) next.draw()
  frame = near.size ? requestAnimationFrame(drawNext) : 0
}

function observerOf(scroller: Element) {
  const known = observers.get(scroller)
  if (known) return known
  const come = (entries: IntersectionObserverEntry[]) => {
    speedOf(scroller)
    for (const { target, isIntersecting } of entries) {
      if (isIntersecting && far.has(target)) near.add(target)
      else near.delete(target)
    }
    frame ||= requestAnimationFrame(drawNext)
  }
  const observer = new IntersectionObserver(come, { root: scroller, rootMargin: '100% 0px' })
  observers.set(scroller, observer)
  return observer
}

const scrollers = new WeakMap<Element, Element>()
/** The page, a list inside it, a dialog. Hundreds of rows ask for the same one. */
function scrollerOf(element: Element): Element {
  const parent = element.parentElement
  if (!parent) return element
  const found =
    scrollers.get(parent) ?? (/auto|scroll/.test(getComputedStyle(parent).overflowY) ? parent : scrollerOf(parent))
  scrollers.set(parent, found)
  return found
}

/** Draws once the element is less than a screen away. Returns what ends the waiting. */
export function whenNear(element: Element, draw: () => void) {
  const scroller = scrollerOf(element)
  const observer = observerOf(scroller)
  far.set(element, { draw, scroller })
  observer.observe(element)
  return () => {
    far.delete(element)
    near.delete(element)
    observer.unobserve(element)
  }
}

globalThis.window?.addEventListener('keydown', ({ key, ctrlKey, metaKey }) => {
  // whoever searches the page with his browser means all of it
  if ((ctrlKey || metaKey) && key === 'f') far.forEach(({ draw }) => draw())
  // and the focus would pass over what isn't there
  if (key === 'Tab') for (const place of near) far.get(place)?.draw()
})
