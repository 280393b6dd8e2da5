import { ref, shallowRef, watch } from 'vue'
import { drawn } from '@/kit/idle'
import type { PageEntry } from '@/kit/pages'
import { stack, topEntry } from '@/kit/pages/stack'

/** As long as the transition in PageStack's style, which begins a frame after the page was first drawn. */
const MOVE = 260

/** A page slides over the one below and back; until it has arrived, the one below stays in sight. */
export function usePageMoves() {
  const move = ref<'push' | 'pop' | ''>('')
  const former = shallowRef<PageEntry>()
  let moves = 0

  watch(
    () => stack.pages,
    async (pages, before) => {
      // the app's first page stands at once
      if (!before.length || pages.at(-1) === before.at(-1) || pages.length === before.length) return
      move.value = pages.length > before.length ? 'push' : 'pop'
      former.value = before.at(-1)
      const mine = ++moves
      // a slow phone takes longer to draw the page than for its way
      await drawn()
      await new Promise(resolve => setTimeout(resolve, MOVE))
      if (mine !== moves) return
      move.value = ''
      former.value = undefined
    },
    { flush: 'sync' },
  )

  const isVisible = (page: PageEntry): boolean => {
    const below = stack.pages[stack.pages.indexOf(topEntry()!) - 1]
    return page === topEntry() || page === former.value || (!!topEntry()?.row.transparent && page === below)
  }
  return { move, isVisible }
}
