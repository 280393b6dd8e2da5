import type { ShareRecord } from '@/model/shares'
import { dialog } from '@/services/dialogs'

/** What stands on the poster of a share, and how. */
export const designPoster = dialog<{ object: ShareRecord }, ShareRecord>('user/dialogs/settings/DlgShareSettings', {
  size: 'middle',
  title: '分享码设置',
})
