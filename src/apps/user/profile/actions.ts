import type { Handlers, PageHandle } from '@/kit/pages/types'
import { modal } from '@/kit/voices'
import { modifyUser } from '@/model/auth'
import type { UserRecord } from '@/model/objects'
import { modifyUserRemark } from '@/model/partners'
import { $utils } from '@/services'
import { answerOf } from '@/services/dialogs'
import type { CallParams, ParamsOf } from '@/services/params'
import { storedLogin } from '@/services/session'
import { closeAccount } from './closeAccount'
import { cutAvatar } from './dialogs'

const { DC, forceAssignTo, QNUserCache, uiService } = $utils

/** Gives the user a new name or avatar, which everything that shows him follows. */
export async function modify(params: CallParams<{ name?: string; avatar?: string }>): Promise<void> {
  await uiService.executeBffAction(modifyUser, params)
  const subject = forceAssignTo(DC.getSubject(), params.vars)
  const { idCode, name, avatar } = subject
  QNUserCache.updateUserInfo({ idCode, name, avatar })
  await storedLogin.change({ name, avatar })
}

/** The user's own note on himself. */
export const modifyRemark = (params: ParamsOf<typeof modifyUserRemark>): Promise<unknown> =>
  uiService.executeBffAction(modifyUserRemark, params)

/** Closes the account, for menus of the server: the settings warn of it in their own way. True once it is closed. */
export async function unregister(): Promise<boolean> {
  const { confirm } = await modal({ title: '询问', content: '注销账号将删除所有相关数据。您确认要注销吗？' })
  if (confirm) await closeAccount()
  return confirm
}

interface Opening {
  /** as the opener knows the person, who may have no account yet */
  object?: Partial<UserRecord>
  parent?: PageHandle | null
  events?: Handlers
}

/** Lets the user cut himself a new avatar. Rejects without a reason when he leaves. */
export const modifyAvatar = (): Promise<{ avatar?: string }> => answerOf(cutAvatar, {})

/** The card of a person. Settles when it closes. */
export const showUserInfo = ({ object, parent, events }: Opening): Promise<unknown> =>
  new Promise(close =>
    uiService.showDialog(
      parent,
      { size: 'middle', title: '显示用户信息' },
      { object, view: { viewPath: 'user/dialogs/DlgUserInfo' }, events: { ...events, close } },
    ),
  )
