import type { ListItem } from '@/model/eventCodes'
import type { ContentLink, DEvent } from '@/model/events'
import type { ObjectRecord } from '@/model/objects'
import type { RefreshOptions } from './eventContext'

/**
 * The topics by which pages, cards and actions of the event feature tell each other to refresh. Each is published with
 * the changed object and heard under its class. Some are promised to the service, though the app itself has no use for
 * them.
 */
export const PubsubTags = {
  DEventDetail: 'durationevent-DEventDetail',
  DEventMember: 'durationevent-DEventMember',
  /** carries { object, vars } and no id, so it reaches only those who listen to the bare tag */
  DEventRefresh: 'durationevent-DEventRefresh',
  DEventSubEventContentAdd: 'durationevent-SubEventContent-add',
  DEventSubEventContentDel: 'durationevent-SubEventContent-del',
  DEventSubEventNew: 'durationevent-SubEvent-new',
  DEventSubEventAdd: 'durationevent-SubEvent-add',
  DEventSubEventDel: 'durationevent-SubEvent-del',
  DEventSubEventFocus: 'durationevent-SubEvent-focus',
  DEventSubEventRefresh: 'durationevent-SubEvent-refresh',
  DEventSubEventMove: 'durationevent-SubEvent-move',
  DEventSubEventListRefresh: 'durationevent-SubEventList-refresh',
  DEventContentRefresh: 'durationevent-EventContent-refresh',
  /** a content has left its event for another one */
  DEventContentMove: 'durationevent-EventContent-move',
  DEventTitleStateChanged: 'durationevent-TitleStateChanged',
  DEventTitleBarRefresh: 'durationevent-TitleBarRefresh',
  DEventFinanceRefresh: 'durationevent-finance-refresh',
  DEventContentLinkEditing: 'durationevent-ContentLink-editing',
  DEventToConference: 'durationevent-to-Conference',
  DEventToProject: 'durationevent-to-Project',
  /** a new one that its maker didn't want after all */
  DEventGivenUp: 'durationevent-given-up',
  NewProjectByTemplate: 'newProjectByTemplate',
} as const

/** Whoever hears only which object it is reads it anew. */
type Named = Pick<ObjectRecord, 'idCode' | 'classCodes'>

/** What each of them carries. */
export interface EventTopics {
  [PubsubTags.DEventDetail]: Named
  [PubsubTags.DEventMember]: DEvent
  [PubsubTags.DEventRefresh]: { object: Named; vars: RefreshOptions }
  [PubsubTags.DEventSubEventContentAdd]: ContentLink
  [PubsubTags.DEventSubEventContentDel]: ContentLink
  [PubsubTags.DEventSubEventNew]: ContentLink
  [PubsubTags.DEventSubEventAdd]: ListItem
  [PubsubTags.DEventSubEventDel]: ListItem
  [PubsubTags.DEventSubEventFocus]: Named
  [PubsubTags.DEventSubEventRefresh]: DEvent | ListItem
  [PubsubTags.DEventSubEventMove]: Named
  [PubsubTags.DEventSubEventListRefresh]: Named
  [PubsubTags.DEventContentRefresh]: DEvent
  [PubsubTags.DEventContentMove]: Named
  [PubsubTags.DEventTitleStateChanged]: DEvent
  [PubsubTags.DEventTitleBarRefresh]: DEvent
  [PubsubTags.DEventFinanceRefresh]: Named
  [PubsubTags.DEventContentLinkEditing]: Named
  [PubsubTags.DEventToConference]: Named
  [PubsubTags.DEventToProject]: Named
  [PubsubTags.DEventGivenUp]: Named
  [PubsubTags.NewProjectByTemplate]: Named
}
