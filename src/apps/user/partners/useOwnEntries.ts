/*
 * Builds the entries of the user's own card. Avatar, name and remark are first saved through the
 * profile actions and then handed to change, so the card doesn't show what wasn't saved. Name and
 * remark are typed into askText, which offers the text again when saving fails.
 */
import { IconCamera, IconNotes, IconPencil, IconQrcode, IconSettings } from '@tabler/icons-vue'
import { navigateTo } from '@/kit/pages'
import type { PageHandle } from '@/kit/pages/types'
import { $utils } from '@/services'
import { modify, modifyAvatar, modifyRemark } from '../profile/actions'
import { askText } from './askText'
import { showOwnCode } from './showOwnCode'
import type { CardEntry, UserCard } from './useUserCard'

const { DC, qnLogs } = $utils
/**
 * Limits the name only; the remark is asked for without a maximum.
 */
const MOST_LETTERS = 30

/** What the user's own card offers. */
export function useOwnEntries(page: PageHandle, { user, change }: UserCard): CardEntry[] {
  async function setAvatar() {
    try {
      const { avatar } = await modifyAvatar()
      // Without an avatar in the answer the card keeps the one it has.
      if (avatar) change({ avatar })
    } catch (error) {
      // he left the dialog, which says itself what goes wrong
      if (error) qnLogs.log('modifyAvatar', error)
    }
  }

  const setName = () =>
    askText(
      '修改用户名',
      '请输入新的用户名：',
      async name => {
        // An empty name counts as no change. Nothing is thrown, so askText doesn't ask again.
        if (!name) return
        await modify({ object: { idCode: DC.getSubject().idCode }, vars: { name } })
        change({ name })
      },
      { maxLength: MOST_LETTERS },
    )

  const setRemark = () =>
    askText(
      '修改个人说明',
      '请输入个人说明：',
      async remark => {
        // Unlike the name, an empty remark is saved too, so the user can remove his text.
        await modifyRemark({ vars: { remark } })
        change({ remark })
      },
      { typed: user.remark },
    )

  return [
    { title: '修改头像', icon: IconCamera, open: setAvatar },
    { title: '修改用户名', icon: IconPencil, open: setName },
    { title: '修改个人说明', icon: IconNotes, open: setRemark },
    { title: '邀请码', icon: IconQrcode, open: () => showOwnCode(page) },
    {
      title: '设置',
      icon: IconSettings,
      open: () => navigateTo('/pages/apps/user/dialogs/settings/DlgSystemSettings'),
    },
  ]
}
