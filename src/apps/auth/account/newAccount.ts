import { dispatch } from '@/apps/actions'
import { globalData } from '@/services/startupData'
import { beginSession, openHome } from '@/start/startupLogin'
import { hideLoading, showLoading, toast } from '@/kit/voices'
import { initAccount } from '@/model/auth'
import { $utils } from '@/services'
import { registerWithoutPassword } from '../login/actions'
import { acceptAccount, acceptAgreement } from './account'
import { oneAtATime } from '../login/oneAtATime'
import { modifyName } from './actions'

const { DC, getDeviceId, getMac, publish, qnLogs, QNUserCache, uiService } = $utils
const CODE_LENGTH = 6
/** the server goes on preparing the account for a moment */
const SETTLES_MS = 2000

/** Makes on the server what a new account begins with. It may run again. */
export const prepareAccount = (quiet = false) => uiService.executeBffAction(initAccount, { quiet })

async function enter() {
  try {
    // the account is there, so nothing may read like a failure
    await prepareAccount(true)
    void publish('afterRegister', {})
  } catch (error) {
    // what is missing can be made in the app
    qnLogs.log('初始化账号', error)
  }
  await new Promise(resolve => setTimeout(resolve, SETTLES_MS))
  dispatch('apps/user/initTeams').catch(error => qnLogs.log('initTeams', error))
  await openHome()
}

async function whileRegistering(work: () => Promise<unknown>, failure: string) {
  showLoading('正在注册', { mask: true })
  globalData.isLogging = true
  try {
    await work()
    hideLoading()
  } catch (error) {
    hideLoading()
    qnLogs.log(failure, error)
    toast(failure)
  } finally {
    globalData.isLogging = false
  }
}

const hasName = (name: string) => {
  if (!name) toast('请填写您的名称')
  return !!name
}

/** Registers the account that the code page found missing. */
export const register = oneAtATime(async (typed: string, agreed: boolean) => {
  const { mobilePhone: phone = '', captcha = '' } = DC.getSubject()
  const name = typed.trim()
  if (!acceptAgreement(agreed) || !acceptAccount(phone)) return
  if (captcha.length !== CODE_LENGTH) return toast('验证码不正确')
  if (!hasName(name)) return
  await whileRegistering(async () => {
    const device = { mac: getMac(), deviceId: getDeviceId() }
    const vars = { referrer: null, phone, name, agentCode: '', captcha, ...device }
    const record = await registerWithoutPassword({ vars })
    // refused, as the action has said
    if (!record.imId) return
    delete DC.getSubject().captcha
    await beginSession(record)
    await enter()
  }, '注册失败，请确认信息后重新提交。')
})

/** Names an account that came into being without a name. */
export const giveName = oneAtATime(async (typed: string) => {
  const name = typed.trim()
  if (!hasName(name)) return
  await whileRegistering(async () => {
    const subject = DC.getSubject()
    await modifyName({ object: { idCode: subject.idCode }, vars: { name } })
    subject.name = name
    QNUserCache.updateUserInfo({ idCode: subject.idCode, name })
    await enter()
  }, '改名失败，请进入app后重新修改名称。')
})
