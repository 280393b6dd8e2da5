import { ATTACHMENT_LOCKED, EventClass, TOPIC_CLASS } from '@/model/eventClasses'
import type { Attachment, DEvent } from '@/model/events'
import { isClass, type ObjectRecord } from '@/model/objects'
import { placeOf } from './place'

export interface RecentDEvent {
  idCode: string
  classCodes?: string[]
  title?: string
  rootTitle?: string
  parentTitle: string
  /** a date of this run, or a text read back from storage */
  accessTime: Date | string
}

export interface RecentAttachment extends Pick<
  Attachment,
  'idCode' | 'key' | 'fileType' | 'filename' | 'previewUrl' | 'remark'
> {
  accessTime: Date | string
  owner?: { idCode: string; title: string }
}

const MAX_EVENTS = 10
export const MAX_ATTACHMENTS = 100
/** The way from the project to the event's parent; what lies between them is left out. */
export const parentPath = ({ root, parent }: Partial<DEvent>) =>
  root?.idCode ? placeOf({ root, parent }, ({ title = '' }) => title) : ''

export function withEvent(list: RecentDEvent[], event: DEvent): RecentDEvent[] {
  const { idCode, classCodes, title, root } = event
  const entry: RecentDEvent = {
    idCode,
    classCodes,
    title,
    rootTitle: root?.idCode ? root.title : title,
    parentTitle: parentPath(event),
    accessTime: new Date(),
  }
  return [entry, ...list.filter(known => known.idCode !== idCode)].slice(0, MAX_EVENTS)
}

const ownerTitle = (owner: ObjectRecord) => {
  const prefix = isClass(owner, TOPIC_CLASS) ? '消息：' : isClass(owner, EventClass.Event) ? '事项：' : ''
  return prefix + (owner.title ?? '')
}

/** The same file may come with another id, so its key counts first. */
function findAttachment(list: RecentAttachment[], { key, idCode }: Attachment) {
  const byKey = key ? list.findIndex(known => known.key === key) : -1
  return byKey >= 0 ? byKey : list.findIndex(known => known.idCode === idCode)
}

export const fits = (attachment?: Partial<Attachment> | null): attachment is Attachment =>
  !!attachment?.idCode && !isClass(attachment, ATTACHMENT_LOCKED)

/** The list itself when the attachment is first already: then there is nothing to store. */
export function withAttachment(
  list: RecentAttachment[],
  attachment: Attachment,
  owner?: ObjectRecord | null,
): RecentAttachment[] {
  const at = findAttachment(list, attachment)
  const known = list[at]
  if (known) {
    const { filename = known.filename } = attachment
    if (at === 0 && filename === known.filename) return list
    return [{ ...known, filename }, ...list.filter((_, n) => n !== at)]
  }
  const { idCode, key, fileType, filename, previewUrl, thumbnail, remark } = attachment
  const entry: RecentAttachment = {
    idCode,
    key,
    fileType,
    filename,
    previewUrl: previewUrl || thumbnail,
    remark,
    accessTime: new Date(),
    ...(owner && { owner: { idCode: owner.idCode, title: ownerTitle(owner) } }),
  }
  return [entry, ...list]
}
