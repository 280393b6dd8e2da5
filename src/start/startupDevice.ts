import { device } from '@/kit/device'
import { followPushId } from '@/kit/pushId'
import { qnLogs } from '@/services/logs'
import { phoneUtils } from '@/services/phoneUtils'
import { globalData } from '@/services/startupData'

async function readAndroid() {
  await device.keepStatusBarApart()
  await device.setNavigationBarColor('#F4F5F6')
  const { maker, brand, model } = await device.info()
  qnLogs.log('机型', maker, brand, model)
  globalData.manufacturer = maker
  globalData.deviceType = phoneUtils.getDeviceType(maker)
  await (await import('./startupChannel')).checkMessageChannel(maker)
}

/** Who this device is to the server: sign-in calls tell it. */
export function readDevice() {
  followPushId(id => {
    globalData.clientId = id
    qnLogs.log('clientId', id)
  }).catch(error => qnLogs.log('clientId', error))
  void device.lockPortrait()
  if (device.system === 'android') {
    readAndroid().catch(error => console.error(error))
  } else {
    globalData.manufacturer = device.system === 'ios' ? phoneUtils.MANUFACTURER_APPLE : phoneUtils.MANUFACTURER_MOBILE
    globalData.deviceType = device.system === 'ios' ? phoneUtils.DEVICETYPE_IOS : phoneUtils.DEVICETYPE_MOBILE
  }
}
