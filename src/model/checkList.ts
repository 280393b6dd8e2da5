import { bff } from './codes'
import type { ItemList, ListItem } from './eventCodes'

export interface CheckList extends ItemList {
  /** how far it is, shown behind its title while it is folded */
  remark?: string
  /** how many lines the filter left out; all of them are ticked */
  leftOut?: number
}

/** Makes a line a task of its own, to which the line refers from then on. */
export const checkItemToSubEvent = bff<void>('kelbo.config.checkList.bff.content.checkItem.toSubEvent')

/** Shows only what is still to be done. */
export const UNFINISHED_FILTER = 'auth.durationevent.filter.checkList.unfinished'

/** Lines without their first words don't count yet. */
export function progressOf({
  items = [],
  leftOut = 0,
}: {
  items?: Pick<ListItem, 'state' | 'newEditing'>[]
  leftOut?: number
}) {
  const written = items.filter(({ newEditing }) => !newEditing)
  const total = written.length + leftOut
  return total ? `${written.filter(({ state }) => state === 1).length + leftOut}/${total}` : ''
}
