import { globalData } from '@/services/startupData'
import { completeLogin } from '@/start/startupLogin'
import { navigateTo, reLaunch } from '@/kit/pages'
import { hideLoading, showLoading, toast } from '@/kit/voices'
import { CODE_IS_OVER } from '@/model/auth'
import { $utils } from '@/services'
import { loginPage } from '@/services/config'
import { Failure, isRefusal, showFailure } from '@/services/failure'
import { readyForSignIn, renewToken } from '@/services/session'
import { checkCaptcha } from './actions'
import { oneAtATime } from './oneAtATime'

const { DC, getDeviceId, getMac, qnLogs } = $utils

/** Nothing that the user types there helps any more; the login page sends a new one. */
const isOver = (error: unknown) => error instanceof Failure && error.code === CODE_IS_OVER

/** Signs in with the code that was sent; an account that doesn't exist yet goes on to its registration. */
export function useCodeLogin() {
  const phone = DC.getSubject().mobilePhone ?? ''

  async function check(captcha: string) {
    // the token may still be on its way after a failed try
    await readyForSignIn()
    const vars = { phone, captcha, mac: getMac(), deviceId: getDeviceId() }
    const record = await checkCaptcha({ vars })
    if (record) {
      delete DC.getSubject().captcha
      await completeLogin(record)
    } else await navigateTo('./FrmRegister')
  }

  async function submit(captcha: string) {
    if (!phone) return toast('账号不能为空')
    if (!captcha) return toast('验证码不能为空')
    showLoading('正在登录', { mask: true })
    DC.getSubject().captcha = captcha
    globalData.isLogging = true
    try {
      await check(captcha)
    } catch (error) {
      qnLogs.log('checkCaptcha', error)
      const text = '验证失败，请确认信息后重新提交。'
      if (isOver(error)) {
        showFailure(error)
        await reLaunch(loginPage)
      } else if (isRefusal(error)) toast(text)
      else showFailure(error, text)
      void renewToken()
    } finally {
      hideLoading()
      globalData.isLogging = false
    }
  }
  return { submit: oneAtATime(submit) }
}
