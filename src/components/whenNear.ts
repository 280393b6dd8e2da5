import type { Directive } from 'vue'

interface Far {
  draw(): void
  scroller: Element
}
/** Parts that nobody has come near yet. */
const far = new Map<Element, Far>()
/** Those that are near now. Who scrolls on fast leaves some behind before their turn comes. */
const near = new Set<Element>()
const observers = new WeakMap<Element, IntersectionObserver>()

/** How many screens away parts are drawn while somebody scrolls, and before he goes on. */
const MOVING_SCREENS = 1
const RESTING_SCREENS = 2
/** In px/ms. Who scrolls faster reads only what stands in the places. */
const READABLE = 0.9
const RESTS_AFTER_MS = 150
/** Nothing moves twice in a frame, so what is asked again there is answered as before. */
const SHORTEST_FRAME_MS = 5
/** Each frame that changes a long list costs more than a row, so rows are drawn by so many px together. */
const TOGETHER = 250

interface Motion {
  top: number
  at: number
  movedAt: number
  speed: number
}
const latest = new WeakMap<Element, Motion>()

function motionOf(scroller: Element): Motion {
  const [top, at] = [scroller.scrollTop, performance.now()]
  const before = latest.get(scroller) ?? { top, at: 0, movedAt: 0, speed: 0 }
  if (at - before.at < SHORTEST_FRAME_MS) return before
  const way = Math.abs(top - before.top)
  const now = { top, at, movedAt: way ? at : before.movedAt, speed: way / (at - before.at) }
  latest.set(scroller, now)
  return now
}

let frame = 0

/** Which part of a page is drawn now: none while it flies past, more of it while somebody reads. */
function drawnPart(scroller: Element) {
  const { speed, movedAt } = motionOf(scroller)
  const { top, bottom } = scroller.getBoundingClientRect()
  const rests = performance.now() - movedAt > RESTS_AFTER_MS
  const reach = speed > READABLE ? -Infinity : (bottom - top) * (rests ? RESTING_SCREENS : MOVING_SCREENS)
  return { top, bottom, reach }
}

/** A few a frame, what is in view first, so that scrolling stays smooth. */
function drawNext() {
  const views = new Map<Element, ReturnType<typeof drawnPart>>()
  const wanted: { place: Element; draw(): void; height: number; distance: number; isDue: boolean }[] = []
  for (const place of near) {
    const { draw, scroller } = far.get(place)!
    const view = views.get(scroller) ?? drawnPart(scroller)
    views.set(scroller, view)
    const { top, bottom, height } = place.getBoundingClientRect()
    const distance = Math.max(0, top - view.bottom, view.top - bottom)
    if (view.reach >= 0) wanted.push({ place, draw, height, distance, isDue: distance <= view.reach })
  }
  wanted.sort((a, b) => a.distance - b.distance)
  let drawn = 0
  for (const { place, draw, height, isDue } of wanted) {
    if (drawn ? drawn + height > TOGETHER : !isDue) break
    // the row that somebody holds passes the others by their heights
    if (place.closest('.drag-running')) break
    drawn += height
    draw()
  }
  frame = near.size ? requestAnimationFrame(drawNext) : 0
}
function observerOf(scroller: Element) {
  const known = observers.get(scroller)
  if (known) return known
  const come = (entries: IntersectionObserverEntry[]) => {
    motionOf(scroller)
    for (const { target, isIntersecting } of entries) {
      if (isIntersecting && far.has(target)) near.add(target)
      else near.delete(target)
    }
    frame ||= requestAnimationFrame(drawNext)
  }
  const observer = new IntersectionObserver(come, { root: scroller, rootMargin: `${RESTING_SCREENS * 100}% 0px` })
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

const stops = new WeakMap<Element, () => void>()
/** `v-near="draw"`: the same for a place in a template. */
export const vNear: Directive<Element, () => void> = {
  mounted(place, { value: draw }) {
    // asked while the page is being built, the browser would style what stands already, and soon all of it again
    const frame = requestAnimationFrame(() => stops.set(place, whenNear(place, draw)))
    stops.set(place, () => cancelAnimationFrame(frame))
  },
  beforeUnmount: place => stops.get(place)?.(),
}

/** So many at a time. What stands for many rows has others in its place then, which are known a frame later. */
const ALL_AT_ONCE = 100
function drawAll(drawn = new Set<Element>()) {
  const next = [...far].filter(([place]) => !drawn.has(place)).slice(0, ALL_AT_ONCE)
  for (const [place, { draw }] of next) {
    drawn.add(place)
    draw()
  }
  if (next.length) requestAnimationFrame(() => requestAnimationFrame(() => drawAll(drawn)))
}

globalThis.window?.addEventListener('keydown', ({ key, ctrlKey, metaKey }) => {
  // whoever searches the page with his browser means all of it
  if ((ctrlKey || metaKey) && key === 'f') drawAll()
  // and the focus would pass over what isn't there
  if (key === 'Tab') for (const place of near) far.get(place)?.draw()
})
