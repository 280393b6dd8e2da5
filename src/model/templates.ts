import type { Based } from './based'
import { bff, query, type Code } from './codes'
import type { Attachment, DEvent } from './events'
import type { ObjectRecord, UserRecord } from './objects'

/** A workspace's entry for a template. What members apply is its published version. */
export interface TemplateInfo extends ObjectRecord {
  /** a plain text, or the JSON text of a list whose first element holds HTML */
  remark?: string
  /** files of the remark */
  attachments?: Attachment[]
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
  /** 1 in the market, where every workspace finds it */
  submitState?: number
  publishDate?: string
}

export const TemplateState = { waiting: 0, published: 1, takenDown: 2 } as const

/** What the page with an entry's description lets the user do. */
export const EditMode = { show: 0, change: 1, add: 2 } as const

interface TemplatePage {
  count: number
  templateInfoList: TemplateInfo[]
}

/** `tenant` of the call is the workspace. */
export const getMyTemplateList = bff<{ offset: number; limit: number; keyword: string }, TemplatePage>(
  'kelbo.config.admin.team.bff.knowledge.getMyTemplateList',
)

/** What administrators of a workspace do with its templates. `object` is the entry, `tenant` the workspace. */
const manage = 'kelbo.config.event.template.bff.manage'
export const listTemplates = bff<{ offset: number; limit: number; keyword: string }, TemplatePage>(
  `${manage}.tenant.list_default`,
)
/** With an event, its text and what was planned in it become the template's first version. */
export const addTemplate = bff<void | { _tenant?: { idCode?: string }; event?: { idCode: string } }, TemplateInfo>(
  `${manage}.tenant.add`,
)
export type TemplateWords = Pick<TemplateInfo, 'title' | 'remark' | 'attachments'>
export const setTemplate = bff<Pick<TemplateInfo, 'idCode'> & TemplateWords & Based<TemplateWords>, TemplateInfo>(
  `${manage}.set`,
)
export const getTemplate = bff<unknown, TemplateInfo>(`${manage}.get`)
/** Made as a copy of the published one when there is none. */
export const getEditingVersion = bff<unknown, Partial<DEvent> & { idCode: string }>(`${manage}.getEditingVersion`)
export const publishTemplate = bff<unknown>(`${manage}.tenant.publish`)
export const unpublishTemplate = bff<unknown>(`${manage}.unpublish`)
export const deleteTemplate = bff<unknown>(`${manage}.del`)

/** Offers a published one to all workspaces. Only a workspace that provides templates may. */
export const submitTemplate = bff<unknown>(`${manage}.provider.submit`)
/** The market: what all workspaces offer to each other. */
export const listMarket = bff<
  { offset: number; limit: number; keyword: string },
  Pick<TemplatePage, 'templateInfoList'>
>(`${manage}.platform.list`)
/** Puts a copy among a workspace's own. */
export const copyFromMarket = bff<
  { templateInfoPlatform: { idCode: string }; _tenant?: { idCode: string } },
  TemplateInfo
>(`${manage}.tenant.copy`)

/** An event's task lists with their tasks, to choose from. */
export interface TemplateTree {
  title: string
  treeNodes: { id: string; title: string; children: { id: string; title: string; event?: { idCode: string } }[] }[]
}
/** Answers one record, not a list of rows. */
export const queryTemplateTree = 'event-subEventList-for-save-template' as Code<
  'query',
  { idCode: string },
  TemplateTree
>
/** Makes a template of the user's own from the chosen lists and tasks of an event. */
export const saveTemplate = bff<{
  title: string
  event: { idCode: string }
  object: object
  linkIdCodes: string[]
  subItemIdCodes: string[]
  subItemEventIdCodes: string[]
}>('kelbo.base.settings.bff.event.template.save')
export type OwnTemplate = ObjectRecord & { iconImageUrl?: string }
export const queryOwnTemplates = query<{ subjectId: string }, OwnTemplate>('kelbo.base.settings.template.list-mine')
