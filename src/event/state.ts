import { reactive, toRaw } from 'vue'
import { storage } from '@/kit/storage'
import type { Attachment, DEvent } from '@/model/events'
import type { ObjectRecord } from '@/model/objects'
import { $utils } from '@/services'
import { clearOnSignOut } from '@/services/signOut'
import {
  fits,
  MAX_ATTACHMENTS,
  withAttachment,
  withEvent,
  type RecentAttachment,
  type RecentDEvent,
} from './recentRules'

const { KEY_keyboard_height, KEY_recent_devents, KEY_recent_attachments } = $utils.DC.settingKeys

/** The lists are null until something needs them. From then on each change is written back at once. */
export const eventState = reactive({
  keyboardHeight: 0,
  recentDEvents: null as RecentDEvent[] | null,
  recentAttachments: null as RecentAttachment[] | null,
})

clearOnSignOut(() => Object.assign(eventState, { recentDEvents: null, recentAttachments: null }))

const read = <Entry extends { idCode?: string }>(name: string): Entry[] => {
  const stored = storage.get<Entry[]>($utils.getSettingKey_person(name))
  // a text that can't be read starts over as an empty list
  return Array.isArray(stored) ? stored.filter(entry => entry?.idCode) : []
}

const save = (name: string, list: unknown) => storage.set($utils.getSettingKey_person(name), list)

function setDEvents(list: RecentDEvent[]) {
  eventState.recentDEvents = list
  save(KEY_recent_devents, list)
}

function setAttachments(list: RecentAttachment[]) {
  eventState.recentAttachments = list.slice(0, MAX_ATTACHMENTS)
  save(KEY_recent_attachments, eventState.recentAttachments)
}

type Given<Item> = { object?: Partial<Item> | null } | undefined

export const mutations = {
  loadKeyboardHeight() {
    const height = Number.parseInt(storage.get($utils.getSettingKey_global(KEY_keyboard_height)) ?? '', 10)
    if (height) eventState.keyboardHeight = height
  },
  setBoardHeight({ keyboardHeight }: { keyboardHeight: number }) {
    eventState.keyboardHeight = keyboardHeight
  },

  loadRecentDEvents() {
    eventState.recentDEvents = read<RecentDEvent>(KEY_recent_devents)
  },
  addRecentDEvent({ object }: Given<DEvent> = {}) {
    if (object?.idCode && eventState.recentDEvents) setDEvents(withEvent(eventState.recentDEvents, object as DEvent))
  },
  /** An entry of a top-level event names itself as its root too. */
  updateRecentDEvent({ object }: Given<DEvent> = {}) {
    const entry = object?.idCode && eventState.recentDEvents?.find(({ idCode }) => idCode === object.idCode)
    if (!entry) return
    if (!object.root?.idCode && entry.rootTitle === entry.title) entry.rootTitle = object.title
    entry.title = object.title
    setDEvents(eventState.recentDEvents!)
  },
  delRecentDEvent({ object }: Given<ObjectRecord> = {}) {
    const rest = eventState.recentDEvents?.filter(({ idCode }) => idCode !== object?.idCode)
    if (rest && rest.length < eventState.recentDEvents!.length) setDEvents(rest)
  },

  loadRecentAttachments() {
    eventState.recentAttachments = read<RecentAttachment>(KEY_recent_attachments)
  },
  addRecentAttachment({ object, owner }: { object?: Partial<Attachment> | null; owner?: ObjectRecord | null } = {}) {
    const list = eventState.recentAttachments
    if (!list || !fits(object)) return
    const changed = withAttachment(list, object, owner)
    if (changed !== list) setAttachments(changed)
  },
  bulkAddRecentAttachment({ attachments, owner }: { attachments?: Attachment[]; owner?: ObjectRecord | null } = {}) {
    if (!eventState.recentAttachments || !attachments?.length) return
    const add = (list: RecentAttachment[], attachment: Attachment) => withAttachment(list, attachment, owner)
    // a project may hold thousands, and only the last ones would stay
    const latest = toRaw(attachments).filter(fits).slice(-MAX_ATTACHMENTS)
    setAttachments(latest.reduce(add, toRaw(eventState.recentAttachments)))
  },
  delRecentAttachment({ object }: Given<Attachment> = {}) {
    if (object) mutations.bulkDelRecentAttachment({ attachments: [object] })
  },
  bulkDelRecentAttachment({ attachments = [] }: { attachments?: Partial<Attachment>[] } = {}) {
    const gone = new Set(attachments.map(({ idCode }) => idCode))
    const rest = eventState.recentAttachments?.filter(({ idCode }) => !gone.has(idCode))
    if (rest && rest.length < eventState.recentAttachments!.length) setAttachments(rest)
  },
}
