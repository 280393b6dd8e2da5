import { dispatch } from '@/apps/actions'
import { askLine } from '@/components/askLine'
import { renamed } from '@/components/attachments/fileItems'
import type { PageHandle } from '@/kit/pages'
import type { Attachment, DEvent } from '@/model/events'
import { showDialog } from '@/services/dialogs'
import type { CallParams } from '@/services/params'
import type { Reply } from '@/services/reply'

/** All files of a project. */
export async function viewAttachment({ object, sender }: { object: DEvent; sender?: PageHandle }): Promise<void> {
  const { idCode, classCodes, title } = object
  const view = { viewPath: 'osm/pages/FrmAttachment', title: '项目附件' }
  showDialog(sender, { size: 'large' }, { object: { idCode, classCodes, title }, view })
}

/**
 * Lets the user rename a stored file; `onConfirm` of the events hears the new name before it is saved. Rejects without a
 * reason when he gives up or changes nothing.
 */
export async function showRenameAttachment({
  sender,
  object: { idCode, filename: before = '' },
  events,
}: CallParams & { object: Attachment }): Promise<Reply<unknown>> {
  const value = before.includes('.') ? before.slice(0, before.lastIndexOf('.')) : before
  const filename = renamed(before, await askLine({ title: '重命名', value, placeholder: '请输入文件名' }, sender))
  if (!filename) return Promise.reject()
  events?.onConfirm?.(filename)
  return dispatch('apps/durationevent/renameAttachment', { vars: { object: { idCode, filename } } })
}
