import { reactive } from 'vue'
import { getWaitingCounts } from '@/model/partners'
import { $utils } from '@/services'
import { clearOnSignOut } from '@/services/signOut'

const none = () => ({ verifyCount: 0, teamInvitationCount: 0 })

/** Who waits for the user's answer: people who want to be his partners, and teams. */
export const waiting = reactive(none())
clearOnSignOut(() => Object.assign(waiting, none()))

/** Without an answer the last counts stay. */
export async function countWaiting() {
  try {
    const { result } = await $utils.uiService.executeBffAction(getWaitingCounts)
    Object.assign(waiting, none(), result)
  } catch (error) {
    $utils.qnLogs.log('getRequestAndVerifyCount', error)
  }
}
