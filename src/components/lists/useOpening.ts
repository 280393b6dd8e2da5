import { ref } from 'vue'
import { usePage } from '@/kit/pages'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'

const MARKED_MS = 1000

/**
 * For what opens a page by a tap: it is marked until that page is there, and a moment longer, so that whoever comes back
 * at once finds it again.
 */
export function useOpening() {
  const page = usePage()
  const opened = ref('')
  /** its page is on the way; another tap would open a second one */
  let opening = ''

  async function open(idCode: string, enter: () => unknown) {
    if (opening === idCode) return
    opened.value = opening = idCode
    try {
      await enter()
    } catch (error) {
      showFailure(error)
    }
    if (opening === idCode) opening = ''
    setTimeout(() => opened.value === idCode && (opened.value = ''), MARKED_MS)
  }

  return {
    opened,
    openOnce: (idCode: string, enter: () => unknown) => $utils.onceClick(page, open, 'enterFieldClick', idCode, enter),
  }
}
