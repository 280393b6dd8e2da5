import { computed, onBeforeUnmount, onMounted, ref, watch, type Ref } from 'vue'
import { whenNear } from '@/components/whenNear'

const IN_SIGHT = 20

/** What is drawn of a long list: the rows in sight, as many ahead of them and as many behind. */
export function rowWindow(scrolled: number, rowHeight: number, count: number) {
  const start = Math.min(count, Math.max(0, Math.floor(scrolled / rowHeight)))
  return { first: Math.max(0, start - IN_SIGHT), end: Math.min(count, start + 2 * IN_SIGHT) }
}

/**
 * Follows whatever scrolls the list: its page, a dialog's frame. Partners stand in a list for each letter, and nothing is
 * drawn of those that nobody has come near.
 */
export function useRowWindow(
  list: Readonly<Ref<HTMLElement | null>>,
  rowHeight: number,
  count: () => number,
  above: number,
) {
  const scrolled = ref(0)
  const onScroll = ({ target }: Event) => {
    if (list.value && (target as Node).contains(list.value)) scrolled.value = -list.value.getBoundingClientRect().top
  }
  const isNear = ref(above < IN_SIGHT)
  let stop = () => {}
  onMounted(() => {
    document.addEventListener('scroll', onScroll, { capture: true, passive: true })
    if (!isNear.value) stop = whenNear(list.value!, () => (isNear.value = true))
  })
  watch(isNear, () => stop())
  onBeforeUnmount(() => {
    document.removeEventListener('scroll', onScroll, { capture: true })
    stop()
  })
  return computed(() => rowWindow(scrolled.value, rowHeight, isNear.value ? count() : 0))
}
