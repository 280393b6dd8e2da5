import { ref, shallowRef, watch } from 'vue'
import type { PageEntry } from '@/kit/pages'
import { stack, topEntry } from '@/kit/pages/stack'

/** As long as the transition in PageStack's style. */
const MOVE = 240

/** A page slides over the one below and back; until it has arrived, the one below stays in sight. */
export function usePageMoves() {
  const move = ref<'push' | 'pop' | ''>('')
  const former = shallowRef<PageEntry>()
  let timer: ReturnType<typeof setTimeout>

  watch(
    () => stack.pages,
    (pages, before) => {
      if (pages.at(-1) === before.at(-1) || pages.length === before.length) return
      move.value = pages.length > before.length ? 'push' : 'pop'
      former.value = before.at(-1)
      clearTimeout(timer)
      timer = setTimeout(() => {
        move.value = ''
        former.value = undefined
      }, MOVE)
    },
    { flush: 'sync' },
  )

  const isVisible = (page: PageEntry): boolean => {
    const below = stack.pages[stack.pages.indexOf(topEntry()!) - 1]
    return page === topEntry() || page === former.value || (!!topEntry()?.row.transparent && page === below)
  }
  return { move, isVisible }
}
