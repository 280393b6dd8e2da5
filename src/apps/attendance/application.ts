import type { PageHandle } from '@/kit/pages/types'
import { dropUnusedFlow } from '@/model/flows'
import type { ObjectRecord } from '@/model/objects'
import { $utils } from '@/services'

const { DC, qnLogs, uiService } = $utils

/**
 * Opens an application that was just begun. Whoever only looks at it leaves nothing behind; what he writes and sends
 * there the server knows. `left` hears when it has gone or stays.
 */
export function openApplication(object: ObjectRecord, sender?: PageHandle, left?: () => unknown) {
  async function drop() {
    await uiService
      .executeBffAction(dropUnusedFlow, { object: { idCode: object.idCode } })
      .catch(error => qnLogs.log('收回未填写的申请', error))
    await left?.()
  }
  return uiService.enterField(
    { group: DC.GroupSovv.detailPage, events: { back: drop, objectChanged: drop } },
    { sender, object },
  )
}
