const EDGE = 24
const FAR = 70

interface Place {
  x: number
  y: number
}

const placeOf = ({ clientX, clientY }: Touch): Place => ({ x: clientX, y: clientY })

/** A finger that begins at the screen's left edge and goes to the right, as it goes back everywhere on an iPhone. */
export function onEdgeSwipe(swiped: () => unknown) {
  let from: Place | undefined
  document.addEventListener(
    'touchstart',
    ({ touches }) => {
      const [finger, second] = touches
      from = finger && !second && finger.clientX < EDGE ? placeOf(finger) : undefined
    },
    { passive: true, capture: true },
  )
  document.addEventListener(
    'touchend',
    ({ changedTouches: [finger] }) => {
      if (!from || !finger) return
      const { x, y } = placeOf(finger)
      const [across, along] = [x - from.x, Math.abs(y - from.y)]
      from = undefined
      if (across > FAR && along < across / 2) swiped()
    },
    { passive: true, capture: true },
  )
}
