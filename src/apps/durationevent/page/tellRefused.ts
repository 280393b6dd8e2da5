import { CHANGED } from '@/model/based'
import { EVENT_NOT_FOUND } from '@/model/eventCodes'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { isRefusal, type Failure } from '@/services/failure'
import { PubsubTags } from '@/event/tags'

/**
 * Whoever was refused finds on its page what he may still do. What a colleague has deleted goes from there, and from the
 * page of the event in which it stood.
 */
export function tellRefused(event: Pick<DEvent, 'idCode' | 'parent'>, error: unknown) {
  const { code } = error as Failure
  // who is told of other words goes on with his own
  if (!isRefusal(error) || code === CHANGED) return
  const vars = { reload: true, hideLoading: true }
  for (const idCode of [event.idCode, code === EVENT_NOT_FOUND && event.parent?.idCode])
    if (idCode) void $utils.publish(PubsubTags.DEventRefresh, { object: { idCode }, vars })
}
