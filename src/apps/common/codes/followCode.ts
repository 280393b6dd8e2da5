import { app } from '@/services/config'
import { dispatch } from '@/apps/actions'
import { browser } from '@/kit/browser'
import { navigateTo } from '@/kit/pages'
import { hideLoading, modal, showLoading, toast } from '@/kit/voices'
import { EventClass } from '@/model/eventClasses'
import { SHARE, type ShareReply } from '@/model/shares'
import { beginningOf } from '@/model/signs'
import { $utils } from '@/services'
import { Failure, showFailure } from '@/services/failure'
import { appCode, type AppCode } from './appCode'
import { applyShare } from './shareActions'

const { DC, qnLogs, uiService } = $utils
const PHONE_LENGTH = 11
/** Foreign codes may hold a whole address book entry. */
const MOST_SAID = 100

/** What a QR code led to; nothing when no page of the app opens. */
export type Led = { newPage: true } | (ShareReply & { newPage?: true }) | undefined

/** The user has been told, so callers have nothing left to show. */
function end(message: string, duration?: number): never {
  toast(message, { duration })
  throw new Failure(message, { shown: true })
}

const ways: Record<AppCode['kind'], (value: string, showsMark: boolean) => Promise<Led>> = {
  async partner(phone) {
    if (phone.length !== PHONE_LENGTH) end('信息不完备，请确认扫描的二维码是否正常。')
    try {
      await dispatch('apps/user/addFriend', { vars: { friend: { phone }, remark: '通过扫描二维码加好友' } })
    } catch (error) {
      if (!(error instanceof Failure) || error.shown) throw error
      end(error.message || '操作失败', 2500)
    }
    toast('好友请求已发出')
    return undefined
  },

  async event(idCode) {
    const object = { idCode, classCodes: [EventClass.Main], _isFromSubEventItemRefer: true }
    uiService
      .enterField({ group: DC.GroupSovv.detailPage }, { object })
      .then(isOpen => isOpen || toast('无法打开该事项'), showFailure)
    return { newPage: true }
  },

  async share(s, showsMark) {
    if (showsMark) showLoading()
    try {
      const reply = await applyShare({ object: { s }, hideError: true })
      return reply.enterField ? { ...reply, newPage: true } : reply
    } finally {
      if (showsMark) hideLoading()
    }
  },

  async login(token) {
    // it signs somebody in, so it stays out of the address and the log
    await navigateTo({ url: '/pages/apps/auth/pages/FrmScanLogin', options: { body: { token } } })
    return { newPage: true }
  },

  async link(address) {
    if (browser.open(address)) return undefined
    const { confirm } = await modal({ title: '打开网页', content: address, confirmText: '打开' })
    if (confirm) browser.open(address)
    return undefined
  },
}

/** Posters that hang somewhere bear the address of their day. */
const codeIn = (text: string) =>
  appCode(text, [String(uiService.getGlobalSetting('downloadUrl') ?? app.downloadPage), app.downloadPage])

/** The code of an invitation that somebody was sent as a link. */
export function invitationIn(link: string) {
  const code = codeIn(link)
  return code?.value.startsWith(SHARE) ? code.value : undefined
}

export async function followCode(text: string, showsMark: boolean): Promise<Led> {
  const code = codeIn(text)
  if (!code) throw new Failure(`无法解析二维码内容：${beginningOf(text, MOST_SAID)}`)
  if (code.kind === 'link') qnLogs.log('不是Vantrel内部二维码内容')
  return ways[code.kind](code.value, showsMark)
}
