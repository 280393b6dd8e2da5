import { loginPage } from '@/app/config'
import { reLaunch, type PageHandle } from '@/kit/pages'
import { storage } from '@/kit/storage'
import { hideLoading, showLoading, toast } from '@/kit/voices'
import { unregister } from '@/model/auth'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { endSession } from '@/services/session'

const { DC, dataService, getBeingId, viewService } = $utils
/** long enough to read what happened */
const READ_MS = 1500

/** What the app remembers of somebody for his next visit. */
function forget(person: string) {
  for (const key of storage.keys()) if (key.includes(person)) storage.remove(key)
}

/** Closes the account after a warning. Nothing that could sign it in again outlives the server's answer. */
export function useUnregister(page: PageHandle) {
  async function doUnregister() {
    showLoading('', { mask: true })
    try {
      await dataService.executeFunction({ functionCode: unregister })
      hideLoading()
      toast('账号已注销')
      setTimeout(() => void reLaunch(loginPage), READ_MS)
      const person = getBeingId(DC.getSubject())
      await endSession()
      forget(person)
    } catch (error) {
      hideLoading()
      showFailure(error)
    }
  }
  return () =>
    viewService.popupCard(
      page,
      { viewPath: 'apps/user/dialogs/settings/CrdUnregister', container: 'popupCardContainer' },
      { events: { confirm: doUnregister } },
    )
}
