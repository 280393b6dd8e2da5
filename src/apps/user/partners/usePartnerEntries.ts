/*
 * Offers what can be done with another person: write, call, note a remark, end the partnership, or
 * invite him. The relation in friend is the shared state: setRemark replaces it, end sets it to
 * null, and the computed entries follow.
 */
import { computed } from 'vue'
import { IconMessageCircle, IconNotes, IconPhone, IconUserMinus } from '@tabler/icons-vue'
import { dispatch } from '@/apps/actions'
import { browser } from '@/kit/browser'
import { hideLoading, showLoading, toast } from '@/kit/voices'
import type { PageHandle } from '@/kit/pages/types'
import { invitePhones } from '@/model/partners'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { delFriend, invite as invitePartner, setFriendRemark } from './actions'
import { askText } from './askText'
import type { CardEntry, UserCard } from './useUserCard'

const { QNUserCache, uiService } = $utils
const SAY_AFTER_MS = 20

/** What the card of somebody else offers. */
export function usePartnerEntries(page: PageHandle, { user, friend }: UserCard) {
  const setRemark = () =>
    askText(
      '修改伙伴备注',
      '请输入备注：',
      async remark => {
        // Read before the request, so the new relation is built from the one whose remark was
        // saved. The entry needs a relation to be there.
        const relation = friend.value!
        await setFriendRemark({ object: relation, vars: { remark } })
        // With a remark the entry's title says 修改, and after an empty one it says 设置 again.
        friend.value = { ...relation, remarkName: remark }
        // Without this the cache would keep the old remark until the partners are next brought up
        // to date.
        QNUserCache.updateFriend(friend.value)
      },
      { typed: friend.value?.remarkName },
    )

  async function end() {
    try {
      const vars = { friend: { idCode: user.idCode }, remark: '通过群成员添加伙伴' }
      // False means that the user declined, and the relation stays. On true, delFriend has already
      // asked for the changed partners.
      if (!(await delFriend({ object: { idCode: user.idCode }, vars }))) return
      friend.value = null
      toast('伙伴关系已删除')
    } catch (error) {
      showFailure(error)
    }
  }

  async function invite() {
    showLoading('正在发送邀请...')
    try {
      const { idCode, phone } = user
      // whoever registered by mail has no number
      if (phone) await uiService.executeBffAction(invitePhones, { vars: { phoneList: [phone] } })
      else await invitePartner({ object: { idCode }, vars: {} })
      hideLoading()
      page.notice('close')
      await page.close()
      // Said 20 ms after the page has closed, and not awaited, so invite is done before the
      // message appears.
      setTimeout(() => toast('伙伴邀请已发送'), SAY_AFTER_MS)
    } catch (error) {
      // The loading sign goes first on this path too, since it would otherwise stay beside the
      // failure message.
      hideLoading()
      showFailure(error)
    }
  }

  const write = () => dispatch('apps/message/enterTopicPrivate', { object: user }).catch(showFailure)

  const call = () => browser.call(user.phone ?? '')

  // The entry for calling exists only with a phone number, so the empty fallback in call isn't
  // reached from here.
  const entries = computed((): CardEntry[] => [
    { title: '发消息', icon: IconMessageCircle, open: write },
    ...(user.phone ? [{ title: `打电话 - ${user.phone}`, icon: IconPhone, open: call }] : []),
    { title: friend.value?.remarkName ? '修改伙伴备注' : '设置伙伴备注', icon: IconNotes, open: setRemark },
    { title: '解除伙伴关系', icon: IconUserMinus, open: end, isQuiet: true },
  ])
  return { entries, invite }
}
