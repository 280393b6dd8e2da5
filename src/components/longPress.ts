const LONG_MS = 500

/** Listeners for an element that answers a finger held on it. */
export function longPress(held: () => unknown) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const end = () => clearTimeout(timer)
  return {
    pointerdown: () => void (timer = setTimeout(held, LONG_MS)),
    pointerup: end,
    pointerleave: end,
    pointercancel: end,
  }
}
