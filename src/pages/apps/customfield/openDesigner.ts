import { dispatch } from '@/app/actions'
import { storage } from '@/kit/storage'
import { guestName } from '@/model/auth'
import type { DEvent } from '@/model/events'
import type { FieldsContent } from '@/model/forms'
import { $utils } from '@/services'
import { defaultRoot } from '@/services/gateway'

const { dataService, objectToUrl, qnLogs } = $utils

/** The service's web pages: where the user has said, else beside the team server. */
const webRoot = () => (storage.get<string>('desktopUrlRoot') || new URL('/', defaultRoot()).href).replace(/\/?$/, '/')

/** Opens a form on the web page where it is drawn and its rows are filled in. */
export async function openDesigner(
  { idCode, classCodes }: FieldsContent,
  event: DEvent | undefined,
  { canEdit, isLandscape }: { canEdit: boolean; isLandscape: boolean },
) {
  try {
    const token = await dataService.executeFunction({ functionCode: guestName }, { vars: undefined })
    const link = objectToUrl(`${webRoot()}kelbo-webdesktop/`, { object: { idCode, classCodes }, token })
    await dispatch('apps/common/openLink', {
      readonly: String(!canEdit),
      isLandscape,
      deventIdCode: event?.idCode,
      vars: { title: event?.title, link },
    })
  } catch (error) {
    qnLogs.log('openDesinerWebView error', error)
  }
}
