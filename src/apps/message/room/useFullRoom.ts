import { onBeforeUnmount, onMounted, watch, type Ref } from 'vue'
import type { Message } from '@/model/messages'
import type { Room } from './useRoom'

/** Messages that don't fill the page can't be scrolled, so more of them load by themselves. */
export function useFullRoom(area: Readonly<Ref<HTMLElement | null>>, { messages, isLoading, load }: Room) {
  function fill() {
    const { scrollHeight = 0, clientHeight = 0 } = area.value ?? {}
    // below another page it has no height
    if (!clientHeight || scrollHeight > clientHeight) return
    void load('older')
    // does nothing while older ones are on their way
    void load('newer')
  }

  /** what failed isn't asked for again and again */
  let last: Message[] | undefined
  watch(
    () => (isLoading.value ? last : messages.value),
    known => {
      if (known === last) return
      last = known
      fill()
    },
    { flush: 'post' },
  )
  const sizes = new ResizeObserver(fill)
  onMounted(() => area.value && sizes.observe(area.value))
  onBeforeUnmount(() => sizes.disconnect())
}
