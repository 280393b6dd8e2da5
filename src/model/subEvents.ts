import { bff } from './codes'
import type { ItemList } from './eventCodes'
import type { ContentLink, DEvent } from './events'

interface Named {
  idCode?: string
  title?: string
}

/** A task list. New tasks in it begin as its template says, if it has one; an empty record is none. */
export interface SubEventList extends ItemList {
  /** the published version */
  template?: Named
  /** the workspace's entry for it */
  defaultTemplateInfo?: Named
}

export const setSubEventTemplate = bff<{
  object: { idCode: string }
  defaultTemplateInfo: Named
  defaultTemplate: Named
}>('kelbo.base.settings.bff.setSubEventTemplate')
export const applyDefaultTemplate = bff<{ object: { idCode: string }; template: { idCode?: string } }, DEvent>(
  'kelbo.base.settings.bff.event.template.apply',
)

export const UNFINISHED_FILTER = 'auth.durationevent.filter.subEventList.unfinished'
export const ONLY_SELF_FILTER = 'auth.durationevent.filter.subEventList.onlySelf'

/** The same list with only those tasks that fit. The conditions stand beside the object. */
export const getSubEventList = bff<unknown, SubEventList>('kelbo.base.settings.bff.event.getSubEventList')
export interface SubEventListCall {
  object: { idCode: string }
  parent: { idCode: string }
  unfinished: boolean
  onlySelf: boolean
}

/** The event's last task list; its first one when it has none yet. */
export const getOrInsertSubEventList = bff<unknown, ContentLink>(
  'kelbo.base.settings.bff.content.subEventList.getOrInsert',
)

/** Makes an event inside another one, with a card there. */
export const addSubEvent = bff<unknown, ContentLink>('kelbo.base.settings.bff.content.subEvent.add')
/** Takes a task out of its list and shows it as a card instead. */
export const itemToSubEvent = bff<{ object: { idCode: string } }>(
  'kelbo.base.settings.bff.content.subEventItem.toSubEvent',
)
/** The option that lists, as `contentClassCodes`, which contents a task's editor offers. */
export const TASK_CONTENTS = 'subEvent.content.settings'
