/** Parts that nobody has come near yet, with what draws them. */
const far = new Map<Element, () => void>()
const observers = new WeakMap<Element, IntersectionObserver>()

function observerOf(scroller: Element) {
  const known = observers.get(scroller)
  if (known) return known
  const come = (entries: IntersectionObserverEntry[]) => {
    for (const { target, isIntersecting } of entries) if (isIntersecting) far.get(target)?.()
  }
  const observer = new IntersectionObserver(come, { root: scroller, rootMargin: '100% 0px' })
  observers.set(scroller, observer)
  return observer
}

/** Calls once the element is less than a screen away. Returns what ends the waiting. */
export function whenNear(element: Element, draw: () => void) {
  const observer = observerOf(element.closest('.page-body') ?? document.documentElement)
  far.set(element, draw)
  observer.observe(element)
  return () => {
    far.delete(element)
    observer.unobserve(element)
  }
}

// whoever searches the page with his browser means all of it
globalThis.window?.addEventListener(
  'keydown',
  ({ key, ctrlKey, metaKey }) => (ctrlKey || metaKey) && key === 'f' && far.forEach(draw => draw()),
)
