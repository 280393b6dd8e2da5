const LONG_MS = 500
/** Browsers send the click of a lifted finger a moment later. */
const CLICK_MS = 100

/** The finger still lies on the screen. Lifting it mustn't tap what has opened under it meanwhile. */
export function ignoreRelease() {
  const stop = (click: Event) => {
    click.stopPropagation()
    click.preventDefault()
  }
  const forget = () => void setTimeout(() => removeEventListener('click', stop, true), CLICK_MS)
  addEventListener('click', stop, { capture: true, once: true })
  for (const end of ['pointerup', 'pointercancel']) addEventListener(end, forget, { capture: true, once: true })
}

/** Listeners for an element that answers a finger held on it. */
export function longPress(held: () => unknown) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const end = () => clearTimeout(timer)
  function answer() {
    ignoreRelease()
    held()
  }
  return {
    pointerdown: () => void (timer = setTimeout(answer, LONG_MS)),
    pointerup: end,
    pointerleave: end,
    pointercancel: end,
  }
}
