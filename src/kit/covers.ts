import { ref } from 'vue'

/**
 * What lies over the page in front: questions, popups, dialogs in its frame. They take the back press first, also over
 * the first page, where the browser's history has nothing to go back to unless something is covered.
 */
const open = ref(0)
let hear = () => {}

export const isCovered = () => open.value > 0
export const onCovered = (changed: () => void) => void (hear = changed)

/** Until the returned function is called. */
export function cover() {
  let isOpen = true
  open.value++
  hear()
  return () => {
    if (!isOpen) return
    isOpen = false
    open.value--
    hear()
  }
}
