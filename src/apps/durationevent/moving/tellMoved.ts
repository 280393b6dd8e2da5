import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { PubsubTags } from '@/event/tags'
import { move } from './actions'

const { publish } = $utils

/** An open page that shows the list reads it again. */
export const tellList = ({ idCode }: { idCode: string }) =>
  void publish(PubsubTags.DEventSubEventListRefresh, { idCode })

/** The event that held it, the lists in which it stood and the one into which it came. */
function tellMoved(event: Pick<DEvent, 'idCode' | 'classCodes' | 'parent'>, list: { idCode: string }) {
  const { idCode, parent } = event
  void publish(PubsubTags.DEventDetail, parent?.idCode ? { ...parent, idCode: parent.idCode } : event)
  void publish(PubsubTags.DEventSubEventMove, { idCode })
  tellList(list)
}

/** Puts an event into another list. It may stand there although no answer said so, so the open pages look in any case. */
export const moveInto = (event: DEvent, list: { idCode: string }, keepRefer = false) =>
  move({ object: event, target: list, keepRefer }).finally(() => tellMoved(event, list))
