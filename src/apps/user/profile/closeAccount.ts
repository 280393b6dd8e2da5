import { loginPage } from '@/services/config'
import { reLaunch } from '@/kit/pages'
import { storage } from '@/kit/storage'
import { hideLoading, showLoading, toast } from '@/kit/voices'
import { unregister } from '@/model/auth'
import { $utils } from '@/services'
import { forgetBegun } from '@/services/begunKeys'
import { endSession } from '@/services/session'

const { DC, dataService, getBeingId } = $utils
/** long enough to read what happened */
const READ_MS = 1500

/** What the app remembers of somebody for his next visit. */
function forget(person: string) {
  for (const key of storage.keys()) if (key.includes(person)) storage.remove(key)
}

/** Ends the user's account. Nothing that could sign it in again outlives the server's answer. */
export async function closeAccount() {
  showLoading('', { mask: true })
  await dataService.executeFunction({ functionCode: unregister }).finally(hideLoading)
  toast('账号已注销')
  setTimeout(() => void reLaunch(loginPage), READ_MS)
  const person = getBeingId(DC.getSubject())
  forgetBegun()
  await endSession()
  forget(person)
}
