import { storage } from '@/kit/storage'
import { guestName } from '@/model/auth'
import type { ObjectRecord } from '@/model/objects'
import { $utils } from '@/services'
import { defaultRoot } from '@/services/gateway'

const { dataService, objectToUrl } = $utils

/** The service's web pages: where the user has said, else beside the team server. */
const webRoot = () => (storage.get<string>('desktopUrlRoot') || new URL('/', defaultRoot()).href).replace(/\/?$/, '/')

/** The address of an object in the web version. It lets in whoever has it for a while, so it is shown and logged nowhere. */
export async function webPageOf({ idCode, classCodes }: Partial<ObjectRecord>, passName: 'token' | 'guestName') {
  const pass = await dataService.executeFunction({ functionCode: guestName }, { vars: undefined })
  return objectToUrl(`${webRoot()}kelbo-webdesktop/`, { object: { idCode, classCodes }, [passName]: pass })
}
