import { renamed } from '@/components/attachments/fileItems'
import { rewriteLine } from '@/components/rewriteLine'
import type { PageHandle } from '@/kit/pages'
import type { Attachment, DEvent } from '@/model/events'
import { showDialog } from '@/services/dialogs'
import type { CallParams } from '@/services/params'
import type { Reply } from '@/services/reply'
import { rewrittenTo } from '@/services/rewriting'
import { renameAttachment } from '../contents/actions'

/** All files of a project. */
export async function viewAttachment({ object, sender }: { object: DEvent; sender?: PageHandle }): Promise<void> {
  const { idCode, classCodes, title } = object
  const view = { viewPath: 'osm/pages/FrmAttachment', title: '项目附件' } as const
  showDialog(sender, { size: 'large' }, { object: { idCode, classCodes, title }, view })
}

/**
 * Lets the user rename a stored file; `onConfirm` of the events hears the new name before it is saved, and the stored one
 * when it can't be. Rejects without a reason when he gives up or changes nothing.
 */
export async function showRenameAttachment({
  sender,
  object: { idCode, filename: before = '' },
  events,
}: CallParams & { object: Attachment }): Promise<Reply> {
  const value = before.includes('.') ? before.slice(0, before.lastIndexOf('.')) : before
  let reply: Reply | undefined
  await rewriteLine(
    { title: '重命名', value, placeholder: '请输入文件名' },
    async (typed, known) => {
      const filename = renamed(before, typed)
      if (!filename) return
      events?.onConfirm?.(filename)
      const _base = { filename: renamed(before, known) || before }
      try {
        reply = await renameAttachment({ vars: { object: { idCode, filename }, _base } })
      } catch (error) {
        events?.onConfirm?.(rewrittenTo(error) ?? before)
        throw error
      }
    },
    sender,
  )
  return reply ?? Promise.reject()
}
