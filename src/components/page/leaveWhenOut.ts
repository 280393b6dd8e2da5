import type { PageHandle } from '@/kit/pages'
import { toast } from '@/kit/voices'
import { PushType_Notice_New } from '@/model/constants'
import type { NoticePush } from '@/model/messages'
import { onPublished } from '../onPublished'

/** Leads the user out of a workspace's or group's page when somebody takes him out of it, and tells him why. */
export const leaveWhenOut = (page: PageHandle, { idCode }: { idCode: string }) =>
  onPublished('message.push', null, async (_tag, { type, data }) => {
    const { title, changes, isOut } = (data ?? {}) as Partial<NoticePush>
    if (type !== PushType_Notice_New || changes !== idCode || !isOut) return
    await page.close()
    toast(title ?? '')
  })
