import { currentPage } from '@/kit/pages'
import * as codes from '@/model/drafts'
import { EventClass } from '@/model/eventClasses'
import type { DEvent } from '@/model/events'
import { isClass } from '@/model/objects'
import { $utils } from '@/services'
import type { CallParams } from '@/services/params'
import type { Reply } from '@/services/reply'
import { openEvent, reportFailure } from '@/event/creating'
import { PubsubTags } from '@/event/tags'
import { selectSpace } from './spaces'

type Draft = CallParams & { object: DEvent }
type Becomes = (typeof PubsubTags)['DEventToProject' | 'DEventToConference']

/** Once the caller has gone on with the answer, lists hear of it and the page of what the draft has become opens. */
function goOn(object: DEvent, tag?: Becomes) {
  const { idCode } = object
  if (tag) void $utils.publish(tag, { idCode })
  const shown = $utils.uiService.getPageInfo(currentPage()?.options)?.object
  if (isClass(object, EventClass.Draft) && shown?.idCode !== idCode) void openEvent({ ...object })
}

const become =
  (code: typeof codes.draftToProject, tag?: Becomes) =>
  async ({ object }: Draft): Promise<Reply<void>> => {
    const { idCode } = await selectSpace()
    try {
      const reply = await $utils.uiService.executeBffAction(code, {
        object: { idCode: object.idCode },
        vars: idCode ? { _tenant: { idCode } } : {},
      })
      setTimeout(() => goOn(object, tag))
      return reply
    } catch (error) {
      reportFailure(error)
      // it has been told
      return Promise.reject()
    }
  }

export const draftToProjectWithConfirm = become(codes.draftToProject, PubsubTags.DEventToProject)
export const draftToConferenceWithConfirm = become(codes.draftToConference, PubsubTags.DEventToConference)
export const draftToMeetingWithConfirm = become(codes.draftToMeeting)
