/**
 * The topics by which pages, cards and actions of the event feature tell each other to refresh. Each is published with
 * the changed object and heard under its class.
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
  NewProjectByTemplate: 'newProjectByTemplate',
} as const
