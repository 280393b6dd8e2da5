import { computed, ref } from 'vue'
import type { PageEntry } from '@/kit/pages'

/** The finger moves this much farther than the mark. */
const DRAG = 2.5
/** As far as the mark comes out; from here on letting go refreshes. */
const OUT = 56

/** The page itself or a list inside it still has something above. */
function isScrolled(touched: EventTarget | null) {
  for (let each = touched as Element | null; each; each = each.parentElement) if (each.scrollTop > 0) return true
  return false
}

/** Pulling a page down at its top refreshes it. The mark turns until the page has answered. */
export function usePullRefresh(page: PageEntry) {
  const pulled = ref(0)
  const refreshing = ref(false)
  let start: Touch | undefined

  function onTouchstart({ touches, target }: TouchEvent) {
    const free = touches.length === 1 && !refreshing.value && page.pullDownRefresh.size > 0
    start = free && !isScrolled(target) ? touches[0] : undefined
  }

  function onTouchmove(event: TouchEvent) {
    if (!start) return
    const { clientX, clientY } = event.touches[0]!
    const down = clientY - start.clientY
    // the first move decides between pulling and whatever else the finger does
    if (!pulled.value && down <= Math.abs(clientX - start.clientX)) return void (start = undefined)
    event.preventDefault()
    pulled.value = Math.max(1, Math.min(OUT, down / DRAG))
  }

  async function onTouchend() {
    if (!start) return
    start = undefined
    if (pulled.value >= OUT) {
      refreshing.value = true
      const answers = await Promise.allSettled([...page.pullDownRefresh].map(async refresh => refresh()))
      for (const answer of answers) if (answer.status === 'rejected') reportError(answer.reason)
      refreshing.value = false
    }
    pulled.value = 0
  }

  const touches = page.row.pullDownRefresh ? { onTouchstart, onTouchmove, onTouchend, onTouchcancel: onTouchend } : {}
  const mark = computed(() => ({ pulled: pulled.value, refreshing: refreshing.value }))
  return { mark, touches }
}
