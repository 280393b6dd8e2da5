const GREATEST = 4
const DOUBLE = 2
/** How far a notch of the wheel or a touchpad's pinch enlarges. */
const WHEEL_SPEED = 0.002

const within = (value: number, most: number) => Math.min(most, Math.max(-most, value))

/** The viewer enlarges its pictures by touch alone. A mouse does it by wheel or double click, and moves what is large. */
export function mouseZoom() {
  let picture: HTMLElement | null | undefined
  let scale = 1
  let [x, y] = [0, 0]

  function draw() {
    if (!picture) return
    x = within(x, ((scale - 1) * picture.offsetWidth) / 2)
    y = within(y, ((scale - 1) * picture.offsetHeight) / 2)
    Object.assign(picture.style, { scale: String(scale), translate: `${x}px ${y}px` })
  }
  function reset() {
    scale = 1
    draw()
    picture = undefined
  }

  /** What is under the mouse stays there. */
  function enlarge({ clientX, clientY, target }: MouseEvent, to: number) {
    const pointed = (target as Element).closest<HTMLElement>('.van-image')
    if (!pointed) return
    if (pointed !== picture) reset()
    picture = pointed
    const wanted = Math.min(GREATEST, Math.max(1, to))
    const { left, top, width, height } = pointed.getBoundingClientRect()
    const ratio = wanted / scale - 1
    x -= (clientX - left - width / 2) * ratio
    y -= (clientY - top - height / 2) * ratio
    scale = wanted
    draw()
  }

  const listeners = {
    wheel(event: WheelEvent) {
      event.preventDefault()
      enlarge(event, scale * Math.exp(-event.deltaY * WHEEL_SPEED))
    },
    dblclick: (event: MouseEvent) => enlarge(event, scale > 1 ? 1 : DOUBLE),
    pointermove({ pointerType, buttons, movementX, movementY }: PointerEvent) {
      if (pointerType !== 'mouse' || buttons !== 1 || scale === 1) return
      x += movementX
      y += movementY
      draw()
    },
    dragstart: (event: Event) => event.preventDefault(),
  }
  return { reset, listeners }
}
