import { bff, query } from './codes'

/** A right that one user holds on one object, beside those of his role. */
export interface AclRecord {
  idCode?: string
  subject: { idCode: string }
  object: { idCode: string }
  /** the right, as its setting names it */
  resFullCode: string
  value: boolean
}

/** The rights that may be granted on an event, as a group of content settings: `{ fullCode, name }` by full code. */
export const EVENT_ACLS = 'settings.acl.event'
export interface AclSetting {
  fullCode: string
  name: string
}

export const getAcls = query<{ idCode: string }, AclRecord>('morvane.config.tpl.acl.getAclsByObject')
export const modifyAcls = bff<{ object: { idCode: string }; acls: AclRecord[] }>('morvane.config.bff.acl.modify')
