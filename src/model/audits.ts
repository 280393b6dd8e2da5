import { bff } from './codes'
import type { DEvent } from './events'
import type { UserRecord } from './objects'

export const AUDIT = 'kelbo.audit.content.AuditContent'
export const MAX_AUDIT_PEOPLE = 10

export interface AuditEntry {
  idCode: string
  user: UserRecord
  /** 1: has submitted the work, or passed it */
  state?: number
  stateTime?: string
}

/** Some people submit a piece of work, others pass it or send it back. */
export interface AuditContent {
  idCode: string
  /** the event, with its members */
  source?: DEvent
  executors?: AuditEntry[]
  auditors?: AuditEntry[]
  canSetting?: boolean
  canExecute?: boolean
  canAudit?: boolean
}

/** When the last of those who do the work has submitted it. */
export const submittedAt = (executors: AuditEntry[] = []) =>
  executors
    .flatMap(({ stateTime }) => stateTime ?? [])
    .sort()
    .at(-1)

/** `submitTime` is that of the work which the auditor has seen. */
export interface Audited {
  submitTime?: string
}

type Members = { members: { user: UserRecord }[] }
const code = (name: string) => `kelbo.config.audit.bff.content.auditContent.${name}`

export const getAudit = bff<Partial<AuditContent>, AuditContent>(code('get'))
export const addExecutors = bff<Members>(code('executor.addList'))
export const delExecutors = bff<Members>(code('executor.delList'))
export const addAuditors = bff<Members>(code('auditor.addList'))
export const delAuditors = bff<Members>(code('auditor.delList'))
export const submitAudit = bff<object>(code('executor.submit'))
export const denyAudit = bff<Audited>(code('auditor.deny'))
export const confirmAudit = bff<Audited>(code('auditor.confirm'))
