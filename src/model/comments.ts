import { bff } from './codes'
import type { Attachment, ObjectLink } from './events'
import type { ObjectRecord, UserRecord } from './objects'

export const CommentClass = {
  Comment: 'morvane.platform.comment.commentContent',
  Reply: 'morvane.platform.comment.replyContent',
} as const

export interface Comment extends ObjectRecord {
  text?: string
  attachments?: Attachment[]
  links?: ObjectLink[]
  /** of a reply: whom it answers */
  refName?: string
  /** a value of `Visibility` */
  isPrivate?: number
  whiteList?: UserRecord[]
}

/** What a comment stands under. */
export interface Commented {
  idCode?: string
  classCodes?: string[]
  /** as many as the user may see; absent until known */
  _commentCount?: number
}

type Visible = Pick<Comment, 'isPrivate' | 'whiteList'>

/** Made before their editor opens, so that files have a place; nobody else sees them until they are first saved. */
export const addComment = bff<{ object: Visible & { target: { idCode: string } } }, Comment>(
  'kelbo.config.comment.bff.commentContent.add',
)
export const addReply = bff<{ object: Visible & { ref: { idCode: string } } }, Comment>(
  'kelbo.config.comment.bff.replyContent.add',
)
export const saveComment = bff<{ object: Comment }>('kelbo.config.comment.bff.commentContent.set')
export const deleteComment = bff<void>('kelbo.config.comment.bff.commentContent.del')
export const setCommentPrivate = bff<Visible>('kelbo.config.comment.bff.commentContent.setPrivate')
export const countComments = bff<void, { count: number }>('kelbo.config.comment.bff.commentContent.getTotal')
export const listComments = bff<void, Comment[]>('kelbo.config.comment.bff.commentContent.getList')
