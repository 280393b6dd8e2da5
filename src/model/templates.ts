import { bff } from './codes'
import type { DEvent } from './events'
import type { ObjectRecord, UserRecord } from './objects'

/** A workspace's entry for a template. What members apply is its published version. */
export interface TemplateInfo extends ObjectRecord {
  /** a plain text, or the JSON text of a list whose first element holds HTML */
  remark?: string
  /** 0 waiting, 1 published, 2 taken down */
  state?: number
  publishVersion?: Partial<DEvent> | null
  editingVersion?: { idCode: string } | null
  creator?: UserRecord
  tenant?: { idCode: string; name?: string }
  templateClassCode?: string
  applyCount?: number
  /** a rank that is shown as medals */
  level?: number
}

export interface TemplatePage {
  count: number
  templateInfoList: TemplateInfo[]
}

/** `tenant` of the call is the workspace. */
export const getMyTemplateList = bff<{ offset: number; limit: number; keyword: string }, TemplatePage>(
  'kelbo.config.admin.team.bff.knowledge.getMyTemplateList',
)
