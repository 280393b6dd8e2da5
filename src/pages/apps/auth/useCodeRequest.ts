/*
 * Leads from a typed account to the page where the received code is entered. requestCode checks
 * the account and the consent, then send prepares the session, asks for the image code and
 * requests the message. The account is remembered for the next visit before the request goes out.
 */
import { ref, type Ref } from 'vue'
import { navigateTo, type PageHandle } from '@/kit/pages'
import { storage } from '@/kit/storage'
import { hideLoading, showLoading, toast } from '@/kit/voices'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { readyForSignIn, renewToken } from '@/services/session'
import { acceptAccount } from './account'
import { useImageCode } from './useImageCode'

const { DC, dataService, qnLogs } = $utils
const ACCOUNT_KEY = 'userInfo.phone'

/**
 * The account goes to the current subject as well as to storage. A storage failure is only logged,
 * so it can't stop the sign-in.
 */
function remember(account: string) {
  Object.assign(DC.getSubject(), { phone: account, mobilePhone: account })
  try {
    storage.set(ACCOUNT_KEY, account)
  } catch (error) {
    qnLogs.log('userInfo.phone', error)
  }
}

/** Has a code sent to the typed account and opens the page that takes it. */
export function useCodeRequest(page: PageHandle, agreed: Ref<boolean>) {
  const account = ref(storage.get<string>(ACCOUNT_KEY) ?? '')
  const { popup, askImageCode } = useImageCode(page)
  let isAsking = false

  async function send() {
    // Taken before the waiting starts, so later typing doesn't change where the code goes.
    const to = account.value.trim()
    await readyForSignIn()
    const imageCode = await askImageCode()
    // No image code means that the request ends here, without a message.
    if (imageCode === undefined) return
    remember(to)
    showLoading()
    // getCaptcha answers through a callback; whatever it passes counts as the failure, and nothing
    // means success.
    const failure = await new Promise(sent => void dataService.getCaptcha(to, imageCode, '注册', sent))
    hideLoading()
    if (!failure) return void (await navigateTo('./FrmCheckCaptcha'))
    showFailure(failure, '获取验证码失败，请确认信息后重新获取。')
    void renewToken()
  }

  async function requestCode() {
    // A second tap is ignored while a request runs. acceptAccount tells the user itself what is
    // wrong.
    if (isAsking || !acceptAccount(account.value.trim())) return
    if (!agreed.value) return toast('请先阅读并同意《服务协议》和《隐私政策》')
    isAsking = true
    try {
      await send()
    } catch (error) {
      showFailure(error)
    } finally {
      isAsking = false
    }
  }
  return { account, popup, requestCode }
}
