import type { Based } from '@/model/based'
import * as codes from '@/model/eventCodes'
import type { ContentLink } from '@/model/events'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'
import type { Reply } from '@/services/reply'
import { plain } from '../plainCalls'

export const addResult = plain(codes.addResult)
export const setResult = plain(codes.saveResult)
export const saveResultAttachments = plain(codes.saveResultAttachments)
export const saveResultLinks = plain(codes.saveResultLinks)
export const delResult = plain(codes.deleteResult)

export const setContentLinkTitle = plain(codes.setLinkTitle)
export const setContentLinkIndex = plain(codes.setLinkIndex)
export const setPrivate = plain(codes.setLinkPrivate)
export const delContentLink = plain(codes.deleteContent)

type LinkParams = CallParams<void> & { object: Pick<ContentLink, 'idCode' | 'writeable' | 'readonly'> }

/** The card shows the lock at once, and takes it back when the server refuses. */
async function mark(code: typeof codes.lockLink, params: LinkParams, locked: boolean): Promise<Reply<void>> {
  const { object } = params
  const { writeable, readonly } = object
  Object.assign(object, { writeable: !locked, readonly: locked })
  try {
    return await $utils.uiService.executeBffAction(code, params)
  } catch (error) {
    Object.assign(object, { writeable, readonly })
    throw error
  }
}
export const lockLink = (params: LinkParams): Promise<Reply<void>> => mark(codes.lockLink, params, true)
export const unlockLink = (params: LinkParams): Promise<Reply<void>> => mark(codes.unlockLink, params, false)

type TimeSection = { idCode: string; startTime?: string | null; endTime?: string | null }

export function setTimeSectionContent({
  object,
  vars,
}: {
  object: TimeSection
  vars?: Based<TimeSection>
}): Promise<Reply> {
  const { idCode, startTime, endTime } = object
  const span = { startTime, endTime, _base: vars?._base }
  return $utils.uiService.executeBlAction(codes.setTimeSection, { object: { idCode }, vars: span })
}
export const addScheduleContent = plain(codes.addSchedule)
export const setPreEvents = plain(codes.setPreEvents)

export const copyAttachments = plain(codes.copyAttachments)
export const renameAttachment = plain(codes.renameAttachment)
