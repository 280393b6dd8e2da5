import { onBeforeUnmount, onMounted, ref, type Ref } from 'vue'

const FOLDED_HEIGHT = 163

/** A long text can be folded to its beginning. Pictures in it may make it long only after a while. */
export function useFold(drawn: Readonly<Ref<HTMLElement | null>>, height = FOLDED_HEIGHT) {
  const canFold = ref(false)
  const isFolded = ref(false)
  const measure = () => (canFold.value = (drawn.value?.offsetHeight ?? 0) > height)
  const observer = new ResizeObserver(measure)
  onMounted(() => {
    if (!drawn.value) return
    // before it is painted, or what stands below would jump
    measure()
    observer.observe(drawn.value)
  })
  onBeforeUnmount(() => observer.disconnect())
  return { canFold, isFolded }
}
