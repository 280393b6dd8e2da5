import { toast } from '@/kit/voices'
import type { ListItem } from '@/model/eventCodes'
import type { DEvent } from '@/model/events'
import type { ObjectRecord } from '@/model/objects'
import { $utils } from '@/services'
import { eventEntry, park, type RefeTagItem, type StationKind } from './stations'

function layIn(kind: StationKind, entry: RefeTagItem) {
  try {
    park(kind, entry)
    toast('已加入')
  } catch (error) {
    $utils.qnLogs.log('加入中转站出错', error)
  }
}

/** Lays an event into the transfer station, or the event behind a line. */
export async function refeTagAction({
  object,
  isRefer,
}: {
  object: DEvent | ListItem
  isRefer?: boolean
}): Promise<void> {
  layIn('events', eventEntry(object, isRefer))
}
export async function refeTagResultAction({ object: { idCode, title } }: { object: ObjectRecord }): Promise<void> {
  layIn('results', { idCode, title })
}
export async function refeTagSubItemListAction({ object: { idCode, title } }: { object: ObjectRecord }): Promise<void> {
  layIn('lists', { idCode, title })
}
