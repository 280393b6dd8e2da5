import { notifications } from '@/kit/notifications'
import { modal } from '@/kit/voices'
import { $utils } from '@/services'

const { phoneUtils, qnLogs } = $utils
const ID = '110910'
const NAME = '即时消息'
const SWITCHED_OFF = 0

/** Chat messages come through a channel of their own. Some makers' push services expect the app to create it. */
export async function checkMessageChannel(maker: string) {
  const channels = await notifications.channels()
  for (const { id, name, importance } of channels) qnLogs.log('通道属性', id, name, importance)
  const channel = channels.filter(({ name }) => name === NAME).at(-1)
  if (!channel) {
    if (phoneUtils.isOPDevice(maker)) await notifications.createChannel(ID, NAME)
    return
  }
  if (channel.importance !== SWITCHED_OFF) return
  const content = `消息通道未开启，请手动将设置页面最下方的【${NAME}】通道开启, 否则将收不到消息通知`
  const { confirm } = await modal({ title: '提示', content, showCancel: false, confirmText: '去设置' })
  if (confirm) await notifications.openSettings()
}
