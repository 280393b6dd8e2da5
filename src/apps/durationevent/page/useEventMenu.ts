import type { ActionRecord } from '@/model/actions'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { useEventActions, type Ran } from './useEventActions'
import { PubsubTags } from '@/event/tags'

/** The menu of an event over a list that belongs to it. The event's own page hears of what was done. */
export function useEventMenu(event: DEvent, reload: () => unknown) {
  const { ended } = useEventActions(event, {
    changed: () => void $utils.publish(PubsubTags.DEventDetail, event),
    refresh: reload,
  })
  const refreshing: ActionRecord = {
    functionType: 0,
    functionCode: 'refresh',
    name: '刷新',
    icon: 'e6d7',
    order: $utils.DC.MenuOrder.customStart + 10,
    onExecute: reload,
  }
  return {
    ownActions: [refreshing],
    onMenuNotice(name: string, data?: unknown) {
      if (name === 'refresh') return reload()
      if (name === 'action_succeed') return ended(data as Ran)
    },
  }
}
