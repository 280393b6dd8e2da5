/**
 * What opens takes the keyboard along: a page in front, and whatever opened over it. All the rest is inert meanwhile,
 * for keys, taps and screen readers alike. That is worked out anew at each change, so nothing stays inert behind,
 * however many things open and close on top of each other.
 */
interface Layer {
  element: HTMLElement
  opener: Element | null
}

/** the page in front, and what may be used beside it */
let front: readonly HTMLElement[] = []
let layers: readonly Layer[] = []
const held = new Set<Element>()

/** where the keyboard was in a page when another one came over it */
const left = new WeakMap<HTMLElement, Element>()
const openers = new WeakMap<Element, Element | null>()

/** A veil hears taps, and what toasts say is read to the user whatever lies over the page. */
const STAYS = '.van-overlay, .van-toast, #said'
/** A phone would open its keyboard at once. */
const FIELD = 'input, textarea, [contenteditable="true"]'

const inPage = ({ element }: Layer) => !!front[0]?.contains(element)
/** What is open in a page below waits there. */
const isReachable = (layer: Layer) =>
  layer.element.isConnected && (inPage(layer) || !front[0]?.parentElement?.contains(layer.element))

function topLayer() {
  const open = layers.filter(isReachable)
  // questions lie over all that a page opens
  return open.filter(layer => !inPage(layer)).at(-1) ?? open.at(-1)
}

function hold(elements: Iterable<Element>, free: readonly Element[]) {
  for (const element of elements) {
    if (free.includes(element)) continue
    if (element.matches(STAYS)) {
      // keys have Escape for what a tap beside a sheet does
      element.removeAttribute('tabindex')
      if (element.matches('.van-overlay')) element.setAttribute('aria-label', '关闭')
      continue
    }
    element.setAttribute('inert', '')
    held.add(element)
  }
}

function settle() {
  for (const element of held) element.removeAttribute('inert')
  held.clear()
  hold(front[0]?.parentElement?.children ?? [], front)
  for (let inner = topLayer()?.element; inner?.parentElement && inner !== document.body; inner = inner.parentElement)
    hold(inner.parentElement.children, [inner])
}

export function isFocusLost() {
  const focused = document.activeElement
  return !focused || focused === document.body || !!focused.closest('[inert]')
}

function focus(element: Element | null | undefined) {
  if (element instanceof HTMLElement && element.isConnected && !element.closest('[inert]'))
    element.focus({ preventScroll: true })
}

/** What opened something may have closed with it, such as a menu: then it is what opened the menu. */
function standingOpener(element: Element | null): Element | null {
  for (let around = element; around; around = around.parentElement) {
    const opener = openers.get(around)
    if (opener === undefined || layers.some(layer => layer.element === around)) continue
    openers.delete(around)
    return standingOpener(opener)
  }
  return element
}

/**
 * For what has just opened over a page. `opener` had the focus before, and has it again once the returned function is
 * called.
 */
export function takeKeyboard(element: HTMLElement, opener = document.activeElement): () => void {
  const layer = { element, opener }
  layers = [...layers, layer]
  openers.set(element, opener)
  settle()
  // a field in it may have taken the focus already
  if (topLayer() === layer && !element.contains(document.activeElement)) focus(element)
  return () => {
    if (!layers.includes(layer)) return
    layers = layers.filter(each => each !== layer)
    settle()
    if (!isFocusLost() && !element.contains(document.activeElement)) return
    focus(standingOpener(opener))
    if (isFocusLost()) focus(topLayer()?.element)
  }
}

/** For a place below something that is still on its way out. */
export async function focusOnceFree(element: HTMLElement) {
  for (let frames = 0; element.closest('[inert]') && frames < 60; frames++) await new Promise(requestAnimationFrame)
  focus(element)
}

/** For the page that has come to the front. */
export function bringToFront(page: HTMLElement, ...beside: HTMLElement[]) {
  const focused = document.activeElement
  if (focused && front[0]?.contains(focused)) left.set(front[0], focused)
  front = [page, ...beside]
  settle()
  const before = left.get(page)
  if (!isFocusLost()) return
  if (before && !before.matches(FIELD)) focus(before)
  // a new page begins at its name, unless a field in it has taken the focus; so does one whose place is gone
  if (isFocusLost()) focus(page)
}
