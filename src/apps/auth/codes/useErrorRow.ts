import { ref } from 'vue'

/** the same error twice has to be seen to come again */
const PAUSE_MS = 200

/** What is wrong with the typed passwords, in the row below them. */
export function useErrorRow() {
  const error = ref('')
  let timer: ReturnType<typeof setTimeout>

  /** True when nothing is wrong. */
  function report(text: string) {
    clearTimeout(timer)
    error.value = ''
    if (text) timer = setTimeout(() => (error.value = text), PAUSE_MS)
    return !text
  }
  return { error, report }
}
