import { nextTick, onBeforeUnmount, ref, watch, type Ref } from 'vue'

const FOLDED_HEIGHT = 163

/** A long text can be folded to its beginning. Pictures in it may make it long only after a while. */
export function useFold(drawn: Readonly<Ref<HTMLElement | null>>, height = FOLDED_HEIGHT) {
  const canFold = ref(false)
  const isFolded = ref(false)
  // it tells the first height too, before that is painted, and what stands below doesn't jump
  const observer = new ResizeObserver(() => (canFold.value = (drawn.value?.offsetHeight ?? 0) > height))
  watch(drawn, element => {
    observer.disconnect()
    if (element) observer.observe(element)
  })
  onBeforeUnmount(() => observer.disconnect())
  return { canFold, isFolded }
}

const HEAD_HEIGHT = 300
/** The text of an event begins folded, so that its contents are near. `frame` is what it stands in. */
export function useFoldedText(drawn: Readonly<Ref<HTMLElement | null>>, frame: string) {
  const { canFold, isFolded } = useFold(drawn, HEAD_HEIGHT)
  isFolded.value = true
  async function fold() {
    isFolded.value = !isFolded.value
    await nextTick()
    // its end may have stood far below its beginning
    if (isFolded.value) drawn.value?.closest(frame)?.scrollIntoView({ block: 'nearest' })
  }
  return { canFold, isFolded, fold }
}
