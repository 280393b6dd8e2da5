import { device } from '@/kit/device'
import { clipboard } from '@/kit/clipboard'
import { publish, subscribe, subscribeAll, unsubscribe } from './bus'
import { DC } from './dc'
import { dataService } from './dataService'
import { IMService } from './chat/im'
import { qnLogs } from './logs'
import { objectHelpers } from './objects'
import { permision } from './permision'
import { phoneUtils } from './phoneUtils'
import { pinyin } from './pinyin'
import { settingKeyHelpers } from './settingKeys'
import { running } from './running'
import { skinUtils } from './skin'
import { onceClick } from './taps'
import { timeHelpers } from './times'
import { uiService } from './uiService'
import { objectToUrl, urlParamToObject } from './urls'
import { QNUserCache } from './userCache'
import { viewService } from './viewService'

/**
 * The one object through which pages, components and actions reach the service layer. It is loaded with the home page, so
 * what is large stands beside it: `./security` cleans HTML, `./zip` packs texts, `./eventCache` keeps events. The start
 * and the login page do without it.
 */
export const $utils = {
  DC,
  dataService,
  uiService,
  viewService,
  IMService,
  QNUserCache,
  skinUtils,
  qnLogs,
  pinyin,
  permision,
  phoneUtils,

  publish,
  subscribe,
  subscribeAll,
  unsubscribe,

  ...objectHelpers,
  ...settingKeyHelpers,
  ...timeHelpers,
  objectToUrl,
  urlParamToObject,
  onceClick,
  get isIOS() {
    return device.system === 'ios'
  },
  get isAndroid() {
    return device.system === 'android'
  },
  getDeviceId: () => device.deviceId(),
  getMac: () => device.mac(),
  copyToClipboard(text: string, callback?: (error: unknown, result?: string) => unknown) {
    clipboard.write(text).then(
      () => callback?.(null, text),
      // who was asked to tap once more may leave it
      error => error && callback?.(error),
    )
  },

  ...running,

  enterField: uiService.enterField,
  getPageInfo: uiService.getPageInfo,
}
