import { needed } from '@/kit/late'
import { isPage } from '@/kit/pages'
import { hideLoading, showLoading } from '@/kit/voices'
import type { ObjectRecord } from '@/model/objects'
import { DC } from '@/services/dc'
import { qnLogs } from '@/services/logs'
import { showFailure } from '@/services/failure'
import { IMService, type PushPayload } from '@/services/chat/im'
import { routeOf } from '@/services/pageInfo'
import { logout } from '@/services/session'
import { globalData } from '@/services/startupData'

const MARK_MS = 2000
const noticeList = 'message/dialogs/DlgMessageNoticeList'

/** Notifications tapped before anybody was signed in. */
const tappedEarly: PushPayload[] = []

export async function hearPush(payload: PushPayload, tapped: boolean) {
  // what it carries is for its reader alone
  qnLogs.log('收到推送消息：', payload.type)
  if (!tapped) return IMService.handlePushMessage(payload, false)
  const isBusy = globalData.isLaunching || globalData.isLogging
  if (!isBusy && DC.getSubject().logined) return IMService.handlePushMessage(payload, true)
  tappedEarly.push(payload)
  if (!isBusy) await logout()
}

/** After a login, once the home tab stands: one after the other, and one that fails doesn't stop the next. */
export async function openTappedEarly() {
  for (let payload = tappedEarly.shift(); payload; payload = tappedEarly.shift()) {
    showLoading()
    try {
      await IMService.handlePushMessage(payload, true)
      setTimeout(hideLoading, MARK_MS)
    } catch (error) {
      hideLoading()
      qnLogs.log('handlePushMessage', error)
    }
  }
}

async function openTapped({ type, data }: PushPayload) {
  // nobody opens anything from the login page
  const { uiService } = (await needed(() => import('@/services'))).$utils
  if (type === DC.PushType_Message_New) {
    const { topic } = (data?.message ?? {}) as { topic?: ObjectRecord }
    await uiService.enterField({ group: DC.GroupSovv.detailPage }, { object: topic })
  } else if (type === DC.PushType_Notice_New && isPage(routeOf(noticeList))) {
    uiService.showDialog(null, { title: '通知' }, { view: { viewPath: noticeList } })
  }
}

export async function handleClickMessage(_tag: string, message: PushPayload) {
  qnLogs.log('定位消息', message.type)
  try {
    await openTapped(message)
  } catch (error) {
    hideLoading()
    showFailure(error)
  }
}
