import { loginPage } from '@/services/config'
import { navigateTo } from '@/kit/pages'
import { toast } from '@/kit/voices'
import { modifyUser, password as setPassword, type NewPasswordVars } from '@/model/auth'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import type { CallParams } from '@/services/params'
import type { Reply } from '@/services/reply'
import { logout } from '@/services/session'

const { DC, dataService, uiService } = $utils

/** Tells its outcome to the user only. */
export async function password({ vars }: { vars: NewPasswordVars }): Promise<null> {
  const { phone, captcha, password } = vars
  try {
    await dataService.executeFunction({ functionCode: setPassword }, { vars: { phone, captcha, password } })
    toast('密码已修改，请重新登录。')
    // the server has ended the user's session, so there is nothing to come back to
    void (DC.getSubject().logined ? logout() : navigateTo(loginPage))
  } catch (error) {
    showFailure(error)
  }
  return null
}

export const modifyName = (params: CallParams<{ name: string }>): Promise<Reply> =>
  uiService.executeBffAction(modifyUser, params)

/** Logs out, for server menus and the settings. */
export async function goLogin(): Promise<null> {
  await logout()
  return null
}
