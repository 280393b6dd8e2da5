import { storage } from '@/kit/storage'
import { ContentClass } from '@/model/eventClasses'
import type { ListItem } from '@/model/eventCodes'
import type { DEvent, EventParent } from '@/model/events'
import { isClass } from '@/model/objects'
import { $utils } from '@/services'

/** Something that the user laid aside to bring it elsewhere. */
export interface RefeTagItem {
  idCode: string
  title?: string
  /** an event that was laid in from a reference: it can be referred to again, but neither moved nor copied */
  _isRef?: boolean
  parent?: EventParent
  root?: EventParent
}

/** The transfer station has a list for each kind of thing. They lie on this device, a set for each user. */
const stationKeys = {
  results: 'KEY_refe_tag_result',
  lists: 'KEY_refe_tag_SubItemList',
  events: $utils.DC.settingKeys.KEY_refe_tag_events,
} as const
export type StationKind = keyof typeof stationKeys

const keyOf = (kind: StationKind) => $utils.getSettingKey_person(stationKeys[kind])

/** Newest first. A text that can't be read counts as an empty list. */
export function parked(kind: StationKind): RefeTagItem[] {
  const stored = storage.get<RefeTagItem[]>(keyOf(kind))
  return Array.isArray(stored) ? stored.filter(entry => entry?.idCode) : []
}
export const keepParked = (kind: StationKind, entries: RefeTagItem[]) => storage.set(keyOf(kind), entries)

/** What is laid in again comes to the front, as it is called now. */
export function park(kind: StationKind, entry: RefeTagItem) {
  keepParked(kind, [entry, ...parked(kind).filter(({ idCode }) => idCode !== entry.idCode)])
}

const above = (event?: EventParent) => {
  const { idCode, classCodes, title } = event ?? {}
  return idCode ? { idCode, classCodes, title } : undefined
}
const references: string[] = [ContentClass.SubEventItemRefer, ContentClass.CheckItemRefer]

/** An event, or the one behind a line of a list. */
export function eventEntry(object: DEvent | ListItem, isRefer = false): RefeTagItem {
  const { event } = object as ListItem
  const { idCode, title, parent, root }: DEvent = event ?? object
  return {
    idCode,
    title,
    _isRef: event ? references.some(kind => isClass(object, kind)) : isRefer,
    parent: above(parent),
    root: above(root),
  }
}
