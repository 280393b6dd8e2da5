import { dropDatabases } from '@/kit/databases'
import type { LoginRecord } from '@/model/auth'
import { IMService } from './chat/im'
import { clearSubject, DC } from './dc'
import './eventCopies/eventCopies'
import { qnLogs } from './logs'
import { contentSettings, globalSettings } from './settings'
import { clearEverythingOfTheUser } from './signOut'
import './userCache'

/** What the services do at the start of the app, with a login and with a logout. */
export const running = {
  /** Once, before the app is mounted. */
  init() {
    qnLogs.log('utils.init')
    globalSettings.loadStored()
    contentSettings.loadStored()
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
    clearEverythingOfTheUser()
    dropDatabases().catch(() => undefined)
    qnLogs.log('utils.teardown')
    DC.setView(null)
    DC.pushObject(null)
    clearSubject()
  },
}
