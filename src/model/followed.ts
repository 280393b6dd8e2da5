import { bff, query } from './codes'
import type { ObjectRecord } from './objects'

type Named = { idCode: string }

/** Under these a user keeps the events that he follows. They are his alone. */
export interface AuxTag extends Named {
  title: string
}

/** An event that the user follows, with the tags under which he does. */
export interface FollowedEvent extends ObjectRecord {
  iconImageUrl?: string
  _thumbnails?: string[]
  _tags?: { name: string; color: string; bgColor: string }[]
  root?: { title?: string }
}

export const queryAuxTags = query<{ subjectId: string }, AuxTag>('kelbo.base.settings.tpl.tag.auxTags')
export const queryEventAuxTags = query<{ objectId: string }, { tags: Named[] }>('kelbo.base.settings.tpl.event.auxTags')
/** A new one, or another title for one; it stands in the object of the call. */
export const upsertAuxTag = bff('kelbo.base.settings.bff.tag.upsertAuxTag')
export const removeAuxTag = bff('kelbo.base.settings.bff.tag.removeAuxTag')
/** An event is followed for as long as it has one. */
export const updateAuxTags = bff<{ tags: Named[] }>('kelbo.base.settings.bff.event.updateAuxTags')

export const queryFollowed = query<{ subjectIdCode: string; offset: number }, FollowedEvent>(
  'kelbo.base.settings.event-list-topped',
)
