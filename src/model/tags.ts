import type { Based } from './based'
import { bff, query } from './codes'

export interface TagItem {
  idCode: string
  title: string
}
/** Tags of which an event may have some. It belongs to a workspace, whose leader keeps it. */
export interface TagGroup {
  idCode: string
  title: string
  owner?: { idCode: string }
  tags: TagItem[]
}
/** A content of an event: which tags of one group are chosen for it. */
export interface TagContent {
  idCode: string
  tagGroup?: TagGroup
  tags: TagItem[]
}

export const TAG_CONTENT = 'kelbo.tag.content.TagContent'

export const getTagContent = bff<unknown, TagContent>('kelbo.config.tag.bff.content.get')
type Named = { idCode: string }
export const setContentTags = bff<
  { object: Named; event: Named; tags: Named[]; groupTags: Named[] } & Based<{ tags: Named[] }>
>('kelbo.config.tag.bff.content.setTags')
/** The group stands in the content that the call names. */
export const setContentTagGroup = bff<Based<{ tagGroup: string }>>('kelbo.config.tag.bff.content.setTagGroup')
/** Groups that the project's contents have chosen. */
export const queryProjectGroups = query<Named, TagGroup>('kelbo.config.tag.tpl.tag.tagGroupsByProject')
export const queryTeamGroups = query<Named, TagGroup>('kelbo.config.tag.tpl.tag.tagGroupsByOwner')
export const queryTagGroup = query<Named, TagGroup>('kelbo.config.tag.tpl.tag.tagGroup.detail')

type Titled = { object: Named & { title: string } } & Based<{ title: string }>
export const addTagGroup = bff<{ object: { title: string; owner: Named } }>('kelbo.config.tag.bff.tagGroup.add')
export const renameTagGroup = bff<Titled>('kelbo.config.tag.bff.tagGroup.update')
export const deleteTagGroup = bff<{ object: Named }>('kelbo.config.tag.bff.tagGroup.delete')
export const addTag = bff<{ object: { title: string; group: Named } }>('kelbo.config.tag.bff.tag.add')
export const renameTag = bff<Titled>('kelbo.config.tag.bff.tag.update')
export const deleteTag = bff<{ object: Named }>('kelbo.config.tag.bff.tag.delete')
