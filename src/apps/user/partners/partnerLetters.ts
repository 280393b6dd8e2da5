import { computed, ref } from 'vue'
import { whenIdle } from '@/kit/idle'
import { $utils } from '@/services'
import { clearOnSignOut } from '@/services/signOut'
import { buildFriendList } from '../contacts/letterGroups'
import { userState } from '../state'
import { updateFriends } from './actions'

export const canReadNames = ref(false)
export const readNames = () => $utils.pinyin.load().finally(() => (canReadNames.value = true))

/** The user's partners under the letters of their names. Thousands are sorted once, and again when one of them changes. */
export const partnerLetters = computed(() => (canReadNames.value ? buildFriendList(userState.friendCache.list) : []))

let asked: Promise<void> | undefined
/** They may be on their way already, since the app asks for them before somebody opens the list. */
export const needPartners = () => (asked ??= updateFriends({ quiet: true }).finally(() => (asked = undefined)))
// what is on its way for one user brings the next one nothing
clearOnSignOut(() => (asked = undefined))

/** All that takes time with thousands of partners, for the time before somebody wants to see them. */
export async function readPartnersAhead() {
  await Promise.all([needPartners(), readNames()])
  // the first name that is read takes as long as the dictionary's arrival, and a tap may come in between
  await new Promise<void>(whenIdle)
  return partnerLetters.value
}
