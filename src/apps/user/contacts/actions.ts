import type { DEvent } from '@/model/events'
import type { CallParams } from '@/services/params'
import { QNCacheUtils } from '@/services/eventCopies/eventCache'

/** Brings an event's members into the caller's record. */
export async function loadEventMembers({ object }: CallParams & { object: DEvent }): Promise<DEvent> {
  await QNCacheUtils.loadEventMembers(object, { disableCache: true, skipInvitation: true })
  return object
}
