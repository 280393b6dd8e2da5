import { dispatch } from '@/apps/actions'
import { underMark } from '@/components/page/underMark'
import type { TreeEvent } from '@/model/moving'

/**
 * All levels of a large project would keep a phone waiting for seconds, so a tree comes open down to one event, and each
 * further level when somebody goes down to it.
 */
export function levelsOf(load: 'getEventsTreeItemList' | 'getTreeItemListForMove') {
  const openTo = (downTo: string, object = { idCode: downTo }) =>
    dispatch(`apps/durationevent/${load}`, { object, vars: { downTo } })

  /** Brings the events below one that came without them, and tells whether they are there. */
  const loadLevel = (event: TreeEvent) =>
    underMark(async () => {
      const { result } = await openTo(event.idCode)
      event.subItemLists = result.subItemLists
      event.children = result.children ?? []
    }, '加载中...')

  return { openTo, loadLevel }
}
