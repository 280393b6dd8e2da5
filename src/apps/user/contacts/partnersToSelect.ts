import { $utils } from '@/services'
import { updateFriends } from '../partners/actions'
import { userState } from '../state'
import { buildSelectList } from './letterGroups'
import type { Asked } from './useOneSource'

/** The user's partners. None of them is a member of anything here, and none is the user. */
export async function partnersToSelect({ vars, chosen }: Asked) {
  await $utils.pinyin.load()
  if (!userState.friendCache._updateTime) await updateFriends()
  return buildSelectList(userState.friendCache.list, chosen, { ...vars.options, excludeSelf: false, onlyMember: false })
}
