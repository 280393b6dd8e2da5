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

  async function open(object: ObjectRecord, events?: Handlers) {
    const { idCode } = object
    opened.value = idCode
    try {
      await uiService.enterField({ group: DC.GroupSovv.detailPage, events }, { sender: page, object })
    } catch (error) {
      showFailure(error)
    }
    setTimeout(() => opened.value === idCode && (opened.value = ''), MARKED_MS)
  }

  return {
    opened,
    openRow: (object: ObjectRecord, events?: Handlers) => onceClick(page, open, 'enterFieldClick', object, events),
  }
}
