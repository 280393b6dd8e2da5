import type { PageAddress } from '@/apps/views'
import type { DEvent } from '@/model/events'
import { dialog } from '@/services/dialogs'

/** They only show something, so their one answer is that the user leaves them. */
const shown = <Given extends object = object>(viewPath: PageAddress, title: string) =>
  dialog<Given, never>(viewPath, { size: 'middle', title })

/** An event with everything that stands below it. */
export const browseStructure = shown<{ object: DEvent }>('durationevent/pages/FrmDEventStructure', '项目总览')
export const browseDrafts = shown('durationevent/dialogs/DlgEventDraftList', '草稿箱')
/** What the app has noted down since it was started. */
export const browseLogs = shown('durationevent/dialogs/DlgLogList', '查看日志')
