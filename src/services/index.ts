import { device } from '@/kit/device'
import { clipboard } from '@/kit/clipboard'
import type { LoginRecord } from '@/model/auth'
import { publish, subscribe, subscribeAll, unsubscribe } from './bus'
import { clearSubject, DC } from './dc'
import './eventCopies/eventCopies'
import { dataService } from './dataService'
import { IMService } from './chat/im'
import { qnLogs } from './logs'
import { objectHelpers } from './objects'
import { permision } from './permision'
import { phoneUtils } from './phoneUtils'
import { pinyin } from './pinyin'
import { settingKeyHelpers } from './settingKeys'
import { contentSettings } from './settings'
import { clearEverythingOfTheUser } from './signOut'
import { skinUtils } from './skin'
import { onceClick } from './taps'
import { timeHelpers } from './times'
import { uiService } from './uiService'
import { objectToUrl, urlParamToObject } from './urls'
import { QNUserCache } from './userCache'
import { viewService } from './viewService'

/**
 * The one object through which pages, components and stores reach the service layer. It is loaded with the login page,
 * so what is large stands beside it: `./security` cleans HTML, `./zip` packs texts, `./eventCache` keeps events.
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
      error => callback?.(error),
    )
  },

  /** Once, before the app is mounted. */
  init() {
    qnLogs.log('utils.init')
    uiService.init()
    IMService.setup()
  },

  /** After every login. It may run again after a `teardown`. */
  setup(loginRecord?: LoginRecord | null) {
    qnLogs.log('utils.setup')
    contentSettings.load().catch(error => qnLogs.log('加载配置出错', error))
    if (loginRecord) IMService.connect(loginRecord.imId, loginRecord.imPassword)
  },

  /** At every logout: nothing of this user is left for the next. */
  teardown() {
    qnLogs.log('utils.teardown')
    clearEverythingOfTheUser()
    DC.setView(null)
    DC.pushObject(null)
    clearSubject()
  },

  enterField: uiService.enterField,
  getPageInfo: uiService.getPageInfo,
}
