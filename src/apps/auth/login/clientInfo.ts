import { globalData } from '@/services/startupData'
import type { ClientInfo } from '@/model/auth'

/** Which device a sign-in call comes from. */
export function clientInfo(): Required<ClientInfo> {
  const { clientId, clientType, manufacturer, deviceType } = globalData
  return { clientId, clientType, deviceInfo: { manufacturer, deviceType } }
}
