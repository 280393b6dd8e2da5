import { dispatch } from '@/apps/actions'
import type { DEvent } from '@/model/events'
import type { ObjectRecord } from '@/model/objects'
import { $utils } from '@/services'
import { webPageOf } from '@/apps/common/web/webVersion'

/** Opens a form on the web page where it is drawn and its rows are filled in. */
export async function openDesigner(
  content: Partial<ObjectRecord>,
  event: DEvent | undefined,
  { canEdit, isLandscape }: { canEdit: boolean; isLandscape: boolean },
) {
  try {
    const link = await webPageOf(content, 'token')
    await dispatch('apps/common/openLink', {
      readonly: String(!canEdit),
      isLandscape,
      deventIdCode: event?.idCode,
      vars: { title: event?.title, link },
    })
  } catch (error) {
    $utils.qnLogs.log('openDesinerWebView error', error)
  }
}
