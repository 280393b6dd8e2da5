import { computed, reactive, ref, watch } from 'vue'
import type { PageHandle } from '@/kit/pages'
import { toast } from '@/kit/voices'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { readyForSignIn } from '@/services/session'
import { acceptAccount, accountIn, keepAccount } from '../account/account'
import { password as savePassword } from '../account/actions'
import { passwordFault } from './newPassword'
import { oneAtATime } from '../login/oneAtATime'
import { useCountdown } from '../codes/useCountdown'
import { useErrorRow } from '../codes/useErrorRow'
import { useImageCode } from '../codes/useImageCode'

const SECONDS = 60

/** A new password for any account that can read the code sent to it. */
export function usePasswordReset(page: PageHandle, account: string) {
  const form = reactive({ phone: account, password: '', captcha: '' })
  const { left, start } = useCountdown()
  const { popup, askImageCode } = useImageCode(page)
  const { error, report } = useErrorRow()

  const codeButton = computed(() => {
    if (!left.value) return '获取验证码'
    return `重新获取${String(left.value).padStart(2, '0')}`
  })

  const askForCode = oneAtATime(async () => {
    const phone = accountIn(form.phone)
    if (!acceptAccount(phone) || left.value) return
    try {
      await readyForSignIn()
      const imageCode = await askImageCode()
      if (imageCode === undefined) return
      start(SECONDS)
      await $utils.dataService.getCaptcha(phone, imageCode, '密码', failure => {
        if (failure) showFailure(failure, '获取验证码失败，请确认信息后重新获取。')
      })
    } catch (failure) {
      showFailure(failure)
    }
  })

  watch(
    () => form.password,
    () => report(''),
  )

  /** the code is good for one try */
  const isSending = ref(false)
  async function reset() {
    if (isSending.value) return
    const phone = accountIn(form.phone)
    report('')
    if (!acceptAccount(phone)) return
    if (!form.captcha) return toast('验证码不能为空')
    if (!report(passwordFault(form.password))) return
    keepAccount(phone)
    isSending.value = true
    await savePassword({ vars: { ...form, phone } })
    isSending.value = false
  }
  return { form, isSending, left, codeButton, popup, error, askForCode, reset }
}
