/** What an event is, in which state, and what its members are to it: tested by membership of `classCodes`. */
export const EventClass = {
  Event: 'morvane.platform.event.DurationEvent',

  Project: 'kelbo.base.purpose.Project',
  Task: 'kelbo.base.purpose.Task',
  Draft: 'kelbo.base.purpose.Draft',
  Conference: 'kelbo.conference.purpose.Conference',
  Meeting: 'kelbo.meeting.purpose.Meeting',
  FlowTask: 'kelbo.eventflow.purpose.FlowTask',
  /** a date of somebody's own calendar */
  Memo: 'kelbo.base.purpose.Memo',
  Simple: 'morvane.platform.event.purpose.DurationEventSimple',
  /** the server is still putting it together */
  NeedInit: 'morvane.platform.event.purpose.DurationEventNeedInit',

  Template: 'morvane.platform.event.template.Template',
  FlowTaskTemplate: 'kelbo.eventflow.template.FlowTaskTemplate',
  Snapshot: 'morvane.platform.event.snapshot.Snapshot',
  KnowledgePost: 'kelbo.admin.team.KnowledgePost',
  /** the class under which an event is known from a shared code */
  Main: 'morvane.platform.event.relation.DurationEventMain',
  /** a follower's own record of an event */
  Aux: 'morvane.platform.event.relation.DurationEventAux',

  Finished: 'morvane.platform.event.state.DurationEventFinished',
  Unfinished: 'morvane.platform.event.state.DurationEventUnfinished',
  Doing: 'morvane.platform.event.state.DurationEventDoing',
  ToStart: 'morvane.platform.event.state.DurationEventToStart',
  /** an application that ended without being agreed on; it is neither finished nor open */
  Closed: 'kelbo.eventflow.state.Closed',
  Locked: 'morvane.platform.event.state.DurationEventLocked',
  InDraft: 'morvane.platform.event.state.DurationEventDraft',
  Deleted: 'morvane.platform.event.state.DurationEventDeleted',
  Public: 'morvane.platform.event.state.DurationEventPublic',
  Topped: 'kelbo.base.event.state.DurationEventTopped',
  Detailed: 'kelbo.base.event.state.Detailed',
  Delayed: 'kelbo.base.event.state.Delayed',
} as const

export const MemberClass = {
  Member: 'morvane.platform.user.Member',
  Owner: 'morvane.platform.event.member.MemberOwner',
  Executor: 'morvane.platform.event.member.MemberExecutor',
  Observer: 'morvane.platform.event.member.MemberObserver',
  EventMember: 'morvane.platform.event.member.MemberEvent',
  Auditor: 'kelbo.audit.member.MemberAuditor',
  Invitation: 'kelbo.base.event.member.Invitation',
} as const

export const ContentClass = {
  Link: 'morvane.platform.event.content.ContentLink',
  Title: 'morvane.platform.event.content.titlecontent.TitleContent',
  Schedule: 'morvane.schedule.content.ScheduleContent',
  /** one sub-event as a card of its own */
  SubEvent: 'kelbo.base.content.SubEvent',
  SubEventList: 'kelbo.base.content.SubEventList',
  SubEventItem: 'kelbo.base.content.SubEventItem',
  SubEventItemRefer: 'kelbo.base.content.SubEventItemRefer',
  CheckList: 'kelbo.checkList.content.CheckList',
  CheckItem: 'kelbo.checkList.content.CheckItem',
  CheckItemRefer: 'kelbo.checkList.content.CheckItemRefer',
  SnapshotLink: 'morvane.platform.event.snapshot.SnapshotLink',
  /** holds a content as it was, in `data` */
  SnapshotContent: 'morvane.platform.event.snapshot.SnapshotContent',
  RequirementList: 'kelbo.base.content.RequirementList',
  RequirementItem: 'kelbo.base.content.RequirementItem',
  Result: 'kelbo.base.content.Result',
  MeetingList: 'kelbo.meeting.content.MeetingList',
  MeetingItem: 'kelbo.meeting.content.MeetingItem',
  /** a span of time on one day */
  TimeSection: 'kelbo.base.content.TimeSection',
  Fee: 'kelbo.finance.content.FeeContent',
} as const

export const ATTACHMENT = 'morvane.platform.osm.ObjectStorage'
export const ATTACHMENT_LOCKED = 'morvane.platform.osm.ObjectStorageLocked'
export const TOPIC_CLASS = 'morvane.message.Topic'

/** Function codes that `_settings.option` of an event or content link grants. Two of them forbid. */
export const EventRight = {
  readonly: 'auth.durationevent.event.readonly',
  editTitle: 'auth.durationevent.event.title.canEdit',
  editState: 'auth.durationevent.event.state.canEdit',
  /** to take it away from where it stands */
  editPlace: 'auth.durationevent.event.place.canEdit',
  /** forbids */
  noCreateSubevent: 'auth.durationevent.event.content.noCreateSubevent',
  editMembers: 'auth.durationevent.event.member.canEdit',
  joinBySelf: 'auth.durationevent.event.member.allowJoinBySelf',
  showMessages: 'auth.durationevent.event.message.canShow',
  showMenuExtend: 'auth.durationevent.event.menuExtend.canShow',
} as const
/** What a server offers for a span of time whose times nobody may set. */
export const TIMES_READONLY = 'event.timesectioncontent.readonly'

export const LinkRight = {
  editTitle: 'auth.durationevent.contentLink.title.canEdit',
  /** hides the title */
  hideTitle: 'auth.durationevent.contentLink.title.hide',
  editContent: 'auth.durationevent.contentLink.content.canEdit',
  customMenu: 'auth.durationevent.contentLink.content.customMenu',
  editOrder: 'auth.durationevent.contentLink.order.canEdit',
} as const

/** Who may see a content link or a comment. */
export const Visibility = { Public: 0, Private: 1, WhiteList: 2 } as const
