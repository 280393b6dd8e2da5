import { $utils } from '@/services'
import { updateFriends } from '../partners/actions'
import { userState } from '../state'
import { buildSelectList } from './letterGroups'
import type { Asked } from './useOneSource'

/** The user's partners. None of them is a member of anything here, and none is the user. */
export async function partnersToSelect({ vars, chosen, show }: Asked) {
  await $utils.pinyin.load()
  const options = { ...vars.options, excludeSelf: false, onlyMember: false }
  const partners = () => buildSelectList(userState.friendCache.list, chosen, options)
  const isKnown = !!userState.friendCache._updateTime
  if (isKnown) show(partners())
  // somebody may have become one just now
  await updateFriends({ quiet: isKnown })
  return partners()
}
