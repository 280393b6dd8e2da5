import { dispatch } from '@/apps/actions'
import { storage } from '@/kit/storage'
import { $utils } from '@/services'

const key = () => $utils.getSettingKey_person('global.default.space')

/** Drafts and dates go where the last one went. Rejects when the user chooses no workspace. */
export async function defaultSpace(): Promise<{ idCode: string }> {
  const known = storage.get<string>(key())
  if (known) return { idCode: known }
  const { idCode } = await dispatch('apps/durationevent/selectSpace')
  // who has only one wasn't asked, and will be once he has another
  if ($utils.QNUserCache.teams.length > 1) storage.set(key(), idCode)
  return { idCode }
}

/** The workspace may be why nothing could be made, so the next time the user is asked again. */
export const forgetSpace = () => storage.set(key(), '')
