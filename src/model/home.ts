import type { ViewPath } from './actions'
import { bff, query } from './codes'
import { unfinishedProjects } from './moving'
import type { ObjectRecord } from './objects'
import type { Schedule } from './schedules'

/** A row of the project and conference lists. Cleared fields come empty, since rows are merged in place. */
export interface ListEvent extends ObjectRecord {
  tenant?: { idCode?: string; name?: string }
  /** 0 running, 1 finished */
  state: number
  iconImageUrl?: string
  _thumbnails?: string[]
}

/** A row of the to-do lists: the user's own record of an event. `main` is the event itself. */
export interface AuxEvent extends ObjectRecord {
  main: ObjectRecord & { root?: { title?: string } }
  endTime?: string
  state: number
  _thumbnails?: string[]
}

interface TodoGroup {
  title: string
  list: AuxEvent[]
}

/** A row of the event search. */
export interface FoundEvent extends ObjectRecord {
  root?: { title?: string }
}

interface PageVars {
  subjectIdCode: string
  from: number
  size: number
}

/** All pages are sorted, the latest modified first. The user is always the one of the session. */
export const projectListAll = query<PageVars, ListEvent>('kelbo.base.settings.event-project-list-all')
export const projectListMine = query<PageVars, ListEvent>('kelbo.base.settings.event-project-list-mine')
export const projectListJoined = query<PageVars, ListEvent>('kelbo.base.settings.event-project-list')
export const projectListFinished = query<PageVars, ListEvent>('kelbo.base.settings.event-list-finished')
/**
 * Which rows of a list are wanted. Without `count` the open ones come at once, which may be thousands, and others in
 * pages of 10.
 */
export interface Stretch {
  offset?: number
  count?: number
}
/** The same codes without a page size answer events of every kind. */
export const eventListUnfinished = query<Stretch & { idCode: string }, AuxEvent>(unfinishedProjects)
export const eventListFinished = query<Stretch & { idCode: string }, AuxEvent>(projectListFinished)
export const projectListTopped = query<{ subjectIdCode: string }, ListEvent>('kelbo.base.settings.project-list-topped')
export const projectListOne = query<{ idCode: string }, ListEvent>('kelbo.base.settings.event-project-list-one')

export const conferenceListMine = query<PageVars, ListEvent>('kelbo.config.conference.tpl.list-mine')
export const conferenceListJoined = query<PageVars, ListEvent>('kelbo.config.conference.tpl.list-joined')
export const conferenceListFinished = query<PageVars, ListEvent>('kelbo.config.conference.tpl.list-finished')
export const conferenceListTopped = query<{ subjectIdCode: string }, ListEvent>(
  'kelbo.config.conference.tpl.list-topped',
)
export const conferenceListOne = query<{ idCode: string }, ListEvent>('kelbo.config.conference.tpl.list-one')

/** The open ones stand in groups, of which one alone may be wanted. */
export const todoUnfinished = query<Stretch & { subjectIdCode: string; group?: string }, TodoGroup>(
  'kelbo.base.settings.todo-list-unfinished',
)
export const todoFinished = query<Stretch & { subjectIdCode: string }, AuxEvent>(
  'kelbo.base.settings.todo-list-finished',
)

/** At most 10 rows. Without a text: what was modified last. */
export const searchEvents = query<{ searchText: string; subjectIdCode: string; offset: number }, FoundEvent>(
  'morvane.config.DEvent.mobile.event-search',
)

/** Tiles for the day: the count, its caption, the page behind it and the tile's picture, each in a list of its own. */
export interface Dashboard {
  items: [count: number, unused: string, caption: string][]
  views: { path: ViewPath; vars?: Record<string, unknown> }[]
  imgs: { path: string }[]
  schedule_count?: number
}
export const getDashboard = bff<{ startTime: string; endTime: string }, Dashboard>(
  'kelbo.team.mobile.config.bff.home.getDashboard',
)

export interface Banner {
  swiperItems: { image: string; title: string }[]
}
export const getBanner = bff<unknown, Banner>('kelbo.base.settings.bff.home.getBanner')

/** What the user works on, the newest first, without what ended before `startTime`. */
export const queryLatest = query<{ subjectId: string; from: number; size: number; startTime: string }, Schedule>(
  'kelbo.base.settings.event-list-latest',
)
