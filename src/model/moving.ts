import { bff, query } from './codes'
import type { Brought } from './eventCodes'
import type { DEvent } from './events'
import type { ListEvent } from './home'
import type { ObjectRecord, UserRecord } from './objects'

/** A task list in the tree of a project. */
export interface TreeList {
  idCode: string
  title?: string
}
/** An event in the tree of a project, with its task lists and the events that live in them. */
export interface TreeEvent extends ObjectRecord {
  /** the list in which it lives */
  source?: { idCode: string }
  subItemLists?: TreeList[]
  /** missing where they haven't been sent yet */
  children?: TreeEvent[]
}

export const unfinishedProjects = query<{ idCode: string; from: number; size: number }, ListEvent>(
  'kelbo.base.settings.event-list-unfinished',
)
/** The whole tree, or only its first level and those on the way down to the event `downTo`. */
export const getProjectTree = bff<{ downTo?: string }, TreeEvent>('kelbo.base.settings.bff.event.getTreeItemList')
/** The same with only those lists into which the user may put something. */
export const getProjectTreeForMove = bff<{ downTo?: string }, TreeEvent>(
  'kelbo.base.settings.bff.event.getTreeItemListForMove',
)

/** Further trees that the service's menus ask for. */
export const getProjectTreeForShow = bff<{ downTo?: string }, TreeEvent>(
  'kelbo.base.settings.bff.event.getTreeItemListForShow',
)
export const getEventTree = bff<{ downTo?: string }, TreeEvent>('kelbo.base.settings.bff.event.getTreeList')

/** What is moved, copied or referred to, and where to, stands beside `vars`. */
export interface MoveCall {
  object: { idCode: string }
  /** a task list */
  target: { idCode: string }
  /** a reference stays where the event stood */
  keepRefer?: boolean
}
export const moveEvent = bff<unknown, DEvent>('kelbo.base.settings.bff.event.move')
/** Into the last task list of an event. All or nothing. */
export const moveEvents = bff<unknown, Brought>('kelbo.base.settings.bff.event.moveList')
export const copyEvents = bff<unknown, Brought>('kelbo.base.settings.bff.event.copyList')
export const moveResults = bff<unknown, Brought>('kelbo.base.settings.bff.content.result.moveList')
export const copyResults = bff<unknown, Brought>('kelbo.base.settings.bff.content.result.copyList')

/** What became of each event. `error` is there when it was refused, and `message` says why. */
export interface Referred {
  idCode?: string
  error?: string
  message?: string
}
/** `object` is a task list, or an event whose last list is meant. */
export const referEvents = bff<unknown, Referred[]>('kelbo.base.settings.bff.content.subEventItem.refer')

/** Each line of a list becomes an event of its own in the event, or the whole list one that holds it. */
export const checkListToTasks = bff<unknown>('kelbo.config.checkList.bff.content.checkList.toSubEvents')
export const checkListToTask = bff<unknown>('kelbo.config.checkList.bff.content.checkList.toSubEvent')
export const taskListToCards = bff<unknown>('kelbo.base.settings.bff.content.subEventList.toSubEvents')
export const taskListToTask = bff<unknown>('kelbo.base.settings.bff.content.subEventList.toSubEvent')

/** A content that shows one event. */
export interface SubEventContent {
  event?: DEvent
  isRefer?: boolean
}
export const querySubEventContent = query<{ idCode: string }, SubEventContent>(
  'kelbo.base.settings.content.subEventContent-detail',
)

/** An event or a task list in the structure map. Without `children` its next level has not been sent yet. */
export interface NavTreeNode extends ObjectRecord {
  children?: NavTreeNode[]
  isRefer?: boolean
  /** how much stands below it */
  contentLinksCount?: number
  leader?: { user?: UserRecord }
  members?: { classCodes?: string[]; user?: UserRecord }[]
  _executor?: { user?: UserRecord }[]
}
type OfEvent = { event: { idCode: string } }
export const getNavTreeByProject = bff<OfEvent, NavTreeNode[]>('kelbo.base.settings.bff.project.getNavTreeByProject')
export const getNavTreeByEvent = bff<OfEvent, NavTreeNode[]>('kelbo.base.settings.bff.project.getNavTreeByEvent')

/** An event whose task lists hold their tasks, each with what it waits for. */
export const querySubEventLists = query<{ idCode: string }, DEvent>('kelbo.base.settings.event-subEventList-detail')
/** What ends before something else begins. */
export const END_START = 'morvane.platform.event.relation.LinkEndStart'
