import { bff } from './codes'
import type { ItemList } from './eventCodes'

/** A task list. What is empty has no default template. */
export interface SubEventList extends ItemList {
  template?: { idCode?: string; title?: string }
}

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
