import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { PubsubTags } from '@/event/tags'

const { publish } = $utils

/** An open page that shows the list reads it again. */
export const tellList = ({ idCode }: { idCode: string }) =>
  void publish(PubsubTags.DEventSubEventListRefresh, { idCode })

/** The event that held it, the lists in which it stood and the one into which it came. */
export function tellMoved(event: Pick<DEvent, 'idCode' | 'classCodes' | 'parent'>, list: { idCode: string }) {
  const { idCode, parent } = event
  void publish(PubsubTags.DEventDetail, parent?.idCode ? { ...parent, idCode: parent.idCode } : event)
  void publish(PubsubTags.DEventSubEventMove, { idCode })
  tellList(list)
}
