import { ref } from 'vue'
import { usePage, type Handlers } from '@/kit/pages'
import type { ObjectRecord } from '@/model/objects'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'

const { DC, onceClick, uiService } = $utils
const MARKED_MS = 1000

/** Opens the page of a row. The row stays marked for a moment, so that whoever comes back at once finds it again. */
export function useOpenRow() {
  const page = usePage()
  const opened = ref('')
  /** its page is on the way; another tap would open a second one */
  let opening = ''

  async function open(object: ObjectRecord, events?: Handlers) {
    const { idCode } = object
    if (opening === idCode) return
    opened.value = opening = idCode
    try {
      await uiService.enterField({ group: DC.GroupSovv.detailPage, events }, { sender: page, object })
    } catch (error) {
      showFailure(error)
    }
    if (opening === idCode) opening = ''
    setTimeout(() => opened.value === idCode && (opened.value = ''), MARKED_MS)
  }

  return {
    opened,
    openRow: (object: ObjectRecord, events?: Handlers) => onceClick(page, open, 'enterFieldClick', object, events),
  }
}
