import type { Attachment, DEvent } from '@/model/events'
import type { ObjectRecord } from '@/model/objects'
import type { RecentAttachment, RecentDEvent } from '@/event/recentRules'
import { eventState, mutations } from '@/event/state'

export async function getKeyboradHeight(): Promise<number> {
  if (!eventState.keyboardHeight) mutations.loadKeyboardHeight()
  return eventState.keyboardHeight
}

const needDEvents = () => {
  if (!eventState.recentDEvents) mutations.loadRecentDEvents()
}
const needAttachments = () => {
  if (!eventState.recentAttachments) mutations.loadRecentAttachments()
}

export async function addRecentDEvent(params: { object?: DEvent | null }): Promise<void> {
  needDEvents()
  mutations.addRecentDEvent(params)
}
export async function delRecentDEvent(params: { object?: Partial<ObjectRecord> | null }): Promise<void> {
  needDEvents()
  mutations.delRecentDEvent(params)
}
/** Newest first. */
export async function getRecentDEvents(): Promise<RecentDEvent[] | null> {
  needDEvents()
  return eventState.recentDEvents
}

export async function addRecentAttachment(params: { object?: Attachment; owner?: ObjectRecord | null }): Promise<void> {
  needAttachments()
  mutations.addRecentAttachment(params)
}
export async function bulkAddRecentAttachment(params: {
  attachments?: Attachment[]
  owner?: ObjectRecord | null
}): Promise<void> {
  needAttachments()
  mutations.bulkAddRecentAttachment(params)
}
export async function delRecentAttachment(params: { object?: Partial<Attachment> | null }): Promise<void> {
  needAttachments()
  mutations.delRecentAttachment(params)
}
export async function bulkDelRecentAttachment(params: { attachments?: Partial<Attachment>[] }): Promise<void> {
  needAttachments()
  mutations.bulkDelRecentAttachment(params)
}
/** Newest first. */
export async function getRecentAttachments(): Promise<RecentAttachment[] | null> {
  needAttachments()
  return eventState.recentAttachments
}

/** Another tab may have written the lists. */
export async function refreshCache(): Promise<void> {
  if (eventState.recentDEvents) mutations.loadRecentDEvents()
  if (eventState.recentAttachments) mutations.loadRecentAttachments()
}
