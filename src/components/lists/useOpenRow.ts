import { usePage, type Handlers } from '@/kit/pages'
import type { ObjectRecord } from '@/model/objects'
import { $utils } from '@/services'
import { useOpening } from './useOpening'

const { DC, uiService } = $utils

/** Opens the page of a row. */
export function useOpenRow() {
  const page = usePage()
  const { opened, openOnce } = useOpening()
  const openRow = (object: ObjectRecord, events?: Handlers) =>
    openOnce(object.idCode, () =>
      uiService.enterField({ group: DC.GroupSovv.detailPage, events }, { sender: page, object }),
    )
  return { opened, openRow }
}
