const LONG_MS = 500
/** Browsers send the click of a lifted finger a moment later. */
const CLICK_MS = 100

/** The finger still lies on the screen. Lifting it mustn't tap what has opened under it meanwhile. */
function ignoreRelease() {
  const stop = (click: Event) => {
    click.stopPropagation()
    click.preventDefault()
  }
  const forget = () => void setTimeout(() => removeEventListener('click', stop, true), CLICK_MS)
  addEventListener('click', stop, { capture: true, once: true })
  for (const end of ['pointerup', 'pointercancel']) addEventListener(end, forget, { capture: true, once: true })
}

/** Listeners for an element that answers a finger held on it. One that moves further than `slack` px is on its way. */
export function longPress(held: () => unknown, slack = 10) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let from = { clientX: 0, clientY: 0 }
  const end = () => clearTimeout(timer)
  function answer() {
    ignoreRelease()
    held()
  }
  return {
    pointerdown(event: Pick<PointerEvent, 'clientX' | 'clientY'>) {
      from = { clientX: event.clientX, clientY: event.clientY }
      timer = setTimeout(answer, LONG_MS)
    },
    pointermove({ clientX, clientY }: Pick<PointerEvent, 'clientX' | 'clientY'>) {
      if (Math.hypot(clientX - from.clientX, clientY - from.clientY) > slack) end()
    },
    pointerup: end,
    pointerleave: end,
    pointercancel: end,
  }
}
