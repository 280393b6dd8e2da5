import { isFocusLost } from './inFront'

/** Whoever closes something gives the focus back himself. */
const OTHERS_TURN_MS = 300

const stands = (element: Element) => element.isConnected && !element.matches(':disabled')

function around(element: Element): HTMLElement[] {
  const outer = element.parentElement
  return outer ? [outer, ...around(outer)] : []
}

/**
 * What was pressed may go away by it, such as the button that accepts an invitation. For those who use keys or a screen
 * reader the focus stays at what stood around it then, or they would begin at the top again.
 */
export function keepFocusNear() {
  let pressed: Element | undefined
  let places: HTMLElement[] = []

  function stay() {
    const place = places.find(stands)
    if (!place || !isFocusLost()) return
    if (!place.hasAttribute('tabindex')) {
      place.tabIndex = -1
      place.addEventListener('blur', () => place.removeAttribute('tabindex'), { once: true })
    }
    place.focus({ preventScroll: true })
  }
  const watcher = new MutationObserver(() => {
    if (!pressed || stands(pressed)) return
    watcher.disconnect()
    setTimeout(stay, OTHERS_TURN_MS)
  })
  addEventListener('focusin', ({ target }) => {
    watcher.disconnect()
    // a finger needs no focus
    if (!(target instanceof Element) || !target.matches(':is(button, [role="button"]):focus-visible')) return
    pressed = target
    places = around(target)
    watcher.observe(document.body, { subtree: true, childList: true, attributeFilter: ['disabled'] })
  })
}
