import { ref, type Ref } from 'vue'
import { navigateTo, type PageHandle } from '@/kit/pages'
import { hideLoading, showLoading } from '@/kit/voices'
import { dataService } from '@/services/dataService'
import { DC } from '@/services/dc'
import { showFailure } from '@/services/failure'
import { readyForSignIn, renewToken } from '@/services/session'
import { acceptAccount, acceptAgreement, accountIn, keepAccount, lastAccount } from '../account/account'
import { oneAtATime } from '../login/oneAtATime'
import { useImageCode } from './useImageCode'

/** Has a code sent to the typed account and opens the page that takes it. */
export function useCodeRequest(page: PageHandle, agreed: Ref<boolean>) {
  const account = ref(lastAccount())
  const { popup, askImageCode } = useImageCode(page)

  async function send() {
    const to = accountIn(account.value)
    showLoading()
    await readyForSignIn().finally(hideLoading)
    const imageCode = await askImageCode()
    if (imageCode === undefined) return
    Object.assign(DC.getSubject(), { phone: to, mobilePhone: to })
    keepAccount(to)
    showLoading()
    const failure = await new Promise(sent => void dataService.getCaptcha(to, imageCode, '注册', sent))
    hideLoading()
    if (!failure) return void (await navigateTo('./FrmCheckCaptcha'))
    showFailure(failure, '获取验证码失败，请确认信息后重新获取。')
    void renewToken()
  }

  async function requestCode() {
    if (!acceptAccount(accountIn(account.value)) || !acceptAgreement(agreed.value)) return
    await send().catch(showFailure)
  }
  return { account, popup, requestCode: oneAtATime(requestCode) }
}
