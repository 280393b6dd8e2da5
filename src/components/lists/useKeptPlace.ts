import { nextTick, watch, type Ref } from 'vue'
import { isFocusLost } from '@/kit/inFront'
import type { ListStatus } from './usePagedList'

const PLACE = 'button:not(:disabled), a[href], input:not(:disabled), [tabindex="0"]'
/** New rows are drawn one after the other. */
const FRAMES = 30

/** The button at a list's end goes while rows are on their way. Whoever was at it goes on at the first one that comes. */
export function useKeptPlace(end: Readonly<Ref<HTMLElement | null>>, status: () => ListStatus) {
  const places = () => [...(end.value?.closest('[data-page]')?.querySelectorAll<HTMLElement>(PLACE) ?? [])]
  const isAbove = (place: HTMLElement) =>
    !!(place.compareDocumentPosition(end.value!) & Node.DOCUMENT_POSITION_FOLLOWING)

  async function goOn(last: HTMLElement) {
    await nextTick()
    for (let frames = 0; frames < FRAMES; frames++) {
      // nowhere, or still at the end: whoever went elsewhere stays there
      if (!end.value || (!isFocusLost() && !end.value.contains(document.activeElement))) return
      const all = places()
      const next = all[all.indexOf(last) + 1]
      if (next && isAbove(next)) return next.focus({ preventScroll: true })
      await new Promise(requestAnimationFrame)
    }
    // none came
    end.value?.querySelector('button')?.focus({ preventScroll: true })
  }

  let last: HTMLElement | undefined
  watch(status, now => {
    if (now !== 'loading') return void (last && goOn(last))
    const focused = document.activeElement as HTMLElement
    last = end.value?.contains(focused) ? places().filter(isAbove).at(-1) : undefined
  })
}
