import { EventClass } from '@/model/eventClasses'
import { $utils } from '@/services'
import { PubsubTags } from './tags'

/** Other lists of an open page may show it too. */
export const tellDeleted = ({ idCode }: { idCode: string }) =>
  void $utils.publish(PubsubTags.DEventTitleStateChanged, {
    idCode,
    classCodes: [EventClass.Event, EventClass.Deleted],
  })
