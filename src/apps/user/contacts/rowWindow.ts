import { computed, onBeforeUnmount, onMounted, ref, type Ref } from 'vue'

const IN_SIGHT = 20

/** What is drawn of a long list: the rows in sight, as many ahead of them and as many behind. */
export function rowWindow(scrolled: number, rowHeight: number, count: number) {
  const start = Math.min(count, Math.max(0, Math.floor(scrolled / rowHeight)))
  return { first: Math.max(0, start - IN_SIGHT), end: Math.min(count, start + 2 * IN_SIGHT) }
}

/** Follows whatever scrolls the list: its page, a dialog's frame. */
export function useRowWindow(list: Readonly<Ref<HTMLElement | null>>, rowHeight: number, count: () => number) {
  const scrolled = ref(0)
  const onScroll = ({ target }: Event) => {
    if (list.value && (target as Node).contains(list.value)) scrolled.value = -list.value.getBoundingClientRect().top
  }
  onMounted(() => document.addEventListener('scroll', onScroll, { capture: true, passive: true }))
  onBeforeUnmount(() => document.removeEventListener('scroll', onScroll, { capture: true }))
  return computed(() => rowWindow(scrolled.value, rowHeight, count()))
}
