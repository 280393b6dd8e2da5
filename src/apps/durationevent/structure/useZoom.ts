import { computed, nextTick, onBeforeUnmount, onMounted, reactive, ref, watch, type Ref } from 'vue'

type Box = Readonly<Ref<HTMLElement | null>>

const STEP = 0.1
const PINCH_STEP = 0.02
const within = (zoom: number) => Math.min(1, Math.max(STEP, Math.round(zoom * 100) / 100))

const distance = (touches: TouchList) => {
  const [one, two] = [touches[0]!, touches[1]!]
  return Math.hypot(one.clientX - two.clientX, one.clientY - two.clientY)
}
function middle(element: HTMLElement) {
  const { left, top, width, height } = element.getBoundingClientRect()
  return { x: left + width / 2, y: top + height / 2 }
}

/** A drawing that may be larger than its panel: it is moved with one finger and zoomed with two. */
export function useZoom(panel: Box, drawing: Box, focused: () => HTMLElement | null | undefined) {
  const zoom = ref(STEP)
  const size = reactive({ width: 0, height: 0 })
  /** The lowest zoom shows all of a drawing, however small it is; the highest is its own size. */
  const least = ref(STEP)
  const scale = computed(() => least.value + ((1 - least.value) * (zoom.value - STEP)) / (1 - STEP))

  let whole = STEP
  /** While somebody looks closer, a drawing that grows keeps its scale. */
  const fit = () => zoom.value === STEP && (least.value = whole)
  function setZoom(value: number) {
    zoom.value = within(value)
    fit()
  }

  /** What the user has tapped, and where. It stays there while the drawing around it grows. */
  let held: { element: HTMLElement; x: number; y: number } | undefined

  const sizes = new ResizeObserver(async () => {
    const { offsetWidth: width, offsetHeight: height } = drawing.value!
    const { clientWidth, clientHeight } = panel.value!
    Object.assign(size, { width, height })
    whole = Math.min(1, Math.max(STEP, Math.min(clientWidth / width, clientHeight / height)))
    fit()
    await nextTick()
    if (!held?.element.isConnected) return
    const { x, y } = middle(held.element)
    panel.value?.scrollBy(x - held.x, y - held.y)
  })
  onMounted(() => [panel, drawing].forEach(({ value }) => sizes.observe(value!)))
  onBeforeUnmount(() => sizes.disconnect())

  /** The drawing grows to the right of the node in focus while that is seen, and else out of what is in the middle. */
  function centre() {
    const view = panel.value!.getBoundingClientRect()
    const node = focused()
    const { left: x = -1, top = -1, height = 0 } = node?.getBoundingClientRect() ?? {}
    const y = top + height / 2
    const isSeen = x >= view.left && x < view.right && y > view.top && y < view.bottom
    return isSeen ? { x, y } : middle(panel.value!)
  }
  watch(scale, async (now, before) => {
    held = undefined
    const { x, y } = centre()
    const { left, top } = drawing.value!.getBoundingClientRect()
    await nextTick()
    const moved = drawing.value!.getBoundingClientRect()
    panel.value!.scrollBy(moved.left + ((x - left) * now) / before - x, moved.top + ((y - top) * now) / before - y)
  })

  let apart = 0
  const gestures = {
    click({ target }: Event) {
      const element = (target as Element).closest('button')
      held = element ? { element, ...middle(element) } : undefined
    },
    touchstart({ touches }: TouchEvent) {
      held = undefined
      if (touches.length === 2) apart = distance(touches)
    },
    touchmove(event: TouchEvent) {
      if (event.touches.length !== 2) return
      event.preventDefault()
      const now = distance(event.touches)
      if (now !== apart) setZoom(zoom.value + (now > apart ? PINCH_STEP : -PINCH_STEP))
      apart = now
    },
  }

  return {
    zoom,
    scale,
    size,
    gestures,
    setZoom,
    zoomIn: () => setZoom(zoom.value + STEP),
    zoomOut: () => setZoom(zoom.value - STEP),
  }
}
