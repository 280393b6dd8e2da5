import { reactive, ref } from 'vue'
import { globalData } from '@/services/startupData'
import { completeLogin } from '@/start/startupLogin'
import { onUnload } from '@/kit/pages'
import { hideLoading, showLoading, toast } from '@/kit/voices'
import { $utils } from '@/services'
import { isRefusal, showFailure } from '@/services/failure'
import { readyForSignIn, renewToken } from '@/services/session'
import { acceptAccount, acceptAgreement, accountIn, keepAccount, lastAccount } from '../account/account'
import { login as signIn } from './actions'
import { oneAtATime } from './oneAtATime'

const { DC, getDeviceId, getMac, IMService, qnLogs, uiService } = $utils
/** as long as the server's own message is read */
const READ_MS = 2000

export function usePasswordLogin(newImage: () => unknown) {
  const form = reactive({ phone: lastAccount(), password: '', imageCode: '' })
  const agreed = ref(false)
  const needsImage = ref(false)
  let advice: ReturnType<typeof setTimeout>

  IMService.disconnect()
  async function prepare() {
    await readyForSignIn()
    needsImage.value = !!uiService.getGlobalSetting(DC.NEEDIMAGECODE_KEY)
  }
  prepare().catch(error => qnLogs.log('FrmOther', error))
  onUnload(() => clearTimeout(advice))

  function mayLogin() {
    if (!acceptAccount(accountIn(form.phone))) return false
    if (!form.password) toast('密码不能为空')
    else if (needsImage.value && !form.imageCode.trim()) toast('图形码不能为空')
    else return acceptAgreement(agreed.value)
    return false
  }

  /** The action has said already what the server didn't like. */
  async function fail(error: unknown) {
    qnLogs.log('login', error)
    const text = '登录失败，请确认信息后重新登录。'
    if (isRefusal(error)) advice = setTimeout(() => toast(text), READ_MS)
    else showFailure(error, text)
    await renewToken()
    // the picture belonged to the token before
    if (needsImage.value) newImage()
  }

  async function login() {
    clearTimeout(advice)
    if (!mayLogin()) return
    const phone = accountIn(form.phone)
    keepAccount(phone)
    showLoading('正在登录', { mask: true })
    globalData.isLogging = true
    try {
      // the token may still be on its way after a failed try, and without a network nothing was known so far
      await prepare()
      if (!mayLogin()) return
      const vars = { ...form, phone, captcha: '', mac: getMac(), deviceId: getDeviceId() }
      await completeLogin(await signIn({ vars }))
      hideLoading()
    } catch (error) {
      hideLoading()
      void fail(error)
    } finally {
      globalData.isLogging = false
    }
  }
  return { form, agreed, needsImage, login: oneAtATime(login) }
}
