import { toRaw } from 'vue'
import type { EventAuth } from '@/model/eventCodes'
import type { ContentLink, DEvent, EventMember, Invitation } from '@/model/events'

/** What the server sent of an event, with the contents that cards have loaded since. */
export interface EventCopy {
  self: Partial<DEvent>
  auth: EventAuth
  members: EventMember[]
  invitations?: Invitation[]
  links: ContentLink[]
  savedAt?: number
}

/**
 * Copies share nothing with what is on the screen, where people type. Long lists are copied whole at each opening, which
 * takes many times longer by way of a text. Records are read as they are, since Vue would watch each of their fields.
 */
export function copied<Value>(value: Value): Value {
  if (typeof value !== 'object' || value === null) return value
  const record: object = toRaw(value)
  if (Array.isArray(record)) return record.map(copied) as Value
  const copy: Record<string, unknown> = { ...record }
  for (const name in copy) {
    const field = copy[name]
    if (field === undefined) delete copy[name]
    else if (typeof field === 'object') copy[name] = copied(field)
  }
  return copy as Value
}

/** Whether one record has all that the other says. */
export function holds(known: unknown, said: unknown): boolean {
  if (typeof known !== 'object' || typeof said !== 'object' || !known || !said) return known === said
  const [before, now] = [toRaw(known), toRaw(said)] as [Record<string, unknown>, Record<string, unknown>]
  if (Array.isArray(now) && now.length !== before.length) return false
  for (const name in now) if (!holds(before[name], now[name])) return false
  return true
}

/** The same both ways, in one go: long lists are compared each time that they are loaded. */
export function isSame(one: unknown, other: unknown): boolean {
  if (typeof one !== 'object' || typeof other !== 'object' || !one || !other) return one === other
  const [before, now] = [toRaw(one), toRaw(other)] as [Record<string, unknown>, Record<string, unknown>]
  if (before === now) return true
  if (Array.isArray(before) !== Array.isArray(now) || before.length !== now.length) return false
  for (const name in now) if (!isSame(before[name], now[name])) return false
  // a field without a value is as good as none
  for (const name in before) if (before[name] !== undefined && !(name in now)) return false
  return true
}

const renewed = <Known extends object>(known?: Known, fresh?: Known) =>
  known && fresh ? Object.assign(known, fresh) : fresh

/**
 * Known links keep their record and what their cards have loaded; the server's fields go over both. So does an event that
 * stands in one, since its card is at work with that record.
 */
export function mergeLinks(known: ContentLink[] = [], fresh: ContentLink[]): ContentLink[] {
  const byId = new Map(known.map(link => [link.idCode, link]))
  return fresh.map(link => {
    const old = byId.get(link.idCode)
    if (!old) return link
    const event = renewed(old.content?.event as DEvent | undefined, link.content?.event as DEvent | undefined)
    const content = renewed(old.content, link.content)
    if (content && event) content.event = event
    return Object.assign(old, link, { content })
  })
}

const parts = new Set(['contentLinks', 'members', 'invitations', '_settings', '_templateSettings', '_contentSettings'])
const clientOnly = /^_(load|settings_local|needInit|notEmpty|memberLoaded|subEventLinks)/

/** The event's own record, without the parts that are stored beside it and without the screen's marks. */
export const ownFields = (event: Partial<DEvent>): Partial<DEvent> =>
  copied(Object.fromEntries(Object.entries(event).filter(([name]) => !parts.has(name) && !clientOnly.test(name))))
