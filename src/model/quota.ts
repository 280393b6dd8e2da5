import { bff } from './codes'
import type { Attachment } from './events'
import type { ObjectRecord } from './objects'

/** A file with where it lies. */
export interface ProjectFile extends Attachment {
  bizObject?: ObjectRecord
}

/** Everything that is stored in a project and below it, newest first. */
export const getProjectFiles = bff<
  { keyword?: string; offset: number },
  { attachments: ProjectFile[]; hasMore: boolean }
>('morvane.config.osm.bff.event.getAttachments4App')

/** A project that takes up space. */
export interface QuotaItem extends ObjectRecord {
  state: string
  used: number
}
interface QuotaItems {
  items: QuotaItem[]
  hasMore: boolean
}

/** The space of a user, in bytes. */
export interface Quota extends QuotaItems {
  idCode: string
  total: number
  /** below 0 when too much is stored */
  rest: number
  /** from here on the user is warned */
  alarmRest: number
  expired?: string
  valid: boolean
}
export const getMyQuota = bff<void, Quota>('morvane.config.osm.bff.quota.getMyQuota')
export const getMyQuotaItems = bff<{ offset: number }, QuotaItems>('morvane.config.osm.bff.quota.getMyQuotaItemPaged')
