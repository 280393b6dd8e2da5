import type { PageHandle } from '@/kit/pages'
import { toast } from '@/kit/voices'
import { PushType_Notice_New } from '@/model/constants'
import type { NoticePush } from '@/model/messages'
import { onPublished } from '../onPublished'

/**
 * Leads the user out of a page when somebody takes him out of the workspace, group or event to which it belongs, and tells
 * him why.
 */
export const leaveWhenOut = (page: PageHandle, isPartOf: (left: string) => boolean | Promise<boolean>) =>
  onPublished('message.push', null, async (_tag, { type, data }) => {
    const { title, changes, isOut } = (data ?? {}) as Partial<NoticePush>
    if (type !== PushType_Notice_New || !changes || !isOut || !(await isPartOf(changes))) return
    await page.close()
    toast(title ?? '')
  })
