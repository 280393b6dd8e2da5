import { bff, query } from './codes'
import type { DEvent } from './events'

/** The user's drafts with all that they say. */
export const queryDraftDetails = query<{ idCode: string; from: number; size: number }, DEvent>(
  'kelbo.base.settings.tpl.event.draft-detail-list',
)

/** What a draft can become, in a workspace. */
type Becoming = { _tenant?: { idCode: string } }
export const draftToProject = bff<Becoming>('kelbo.base.settings.bff.event.draftToProject')
export const draftToConference = bff<Becoming>('kelbo.config.conference.bff.toConference')
export const draftToMeeting = bff<Becoming>('kelbo.base.settings.bff.event.draftToMeeting')
