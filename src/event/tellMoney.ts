import { EventClass } from '@/model/eventClasses'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { rootOf } from './eventContext'
import { PubsubTags } from './tags'

/** Money of a part counts in all that stand above it, of which any may be open. */
export function tellMoney(event?: Partial<DEvent> | null) {
  const { idCode, classCodes = [EventClass.Event] } = rootOf(event) ?? {}
  if (idCode) void $utils.publish(PubsubTags.DEventFinanceRefresh, { idCode, classCodes })
}
