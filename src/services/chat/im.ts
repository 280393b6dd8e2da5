import { device } from '@/kit/device'
import { push } from '@/kit/push'
import { PushCode_auth_logout } from '@/model/constants'
import { publish } from '../bus'
import { serverRoot } from '../gateway'
import { qnLogs } from '../logs'

export interface PushPayload {
  type: string
  data?: Record<string, unknown>
}

/** Holds the signed-in user's push channel and receives every push. */
export const IMService = {
  /** Prepares the channel, once, before any login. Start-up hears the pushes and hands them over when it is time. */
  setup: () => push.useServer(serverRoot),
  connect(imId?: string, imPassword?: string) {
    if (imId && imPassword) push.connect(imId, imPassword)
  },
  disconnect: () => push.disconnect(),

  async handlePushMessage(payload: PushPayload | null | undefined, tapped = false) {
    if (!payload?.type) return
    qnLogs.log('handlePushMessage', payload.type, tapped)
    if (payload.type === PushCode_auth_logout) await publish(PushCode_auth_logout, {})
    else await publish(tapped ? 'message.click' : 'message.push', payload)
  },

  removeBadgeNum: () => device.setBadge(0),
}
