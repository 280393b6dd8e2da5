import { whenStill } from '@/kit/idle'
import type { Attachment, DEvent } from '@/model/events'
import { DEventUtils } from '@/event/utils'
import { bulkAddRecentAttachment } from '../lists/actions'

/** Files that the user saw are offered where he adds some. Those of templates and snapshots aren't anybody's work. */
export function noteFiles(owner: DEvent | undefined, attachments: Attachment[] = []) {
  if (attachments.length && !DEventUtils.disableCache(owner))
    whenStill(() => bulkAddRecentAttachment({ owner, attachments }))
}
