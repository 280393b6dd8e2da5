import { modal } from '@/kit/voices'
import { addComment, addReply, deleteComment, saveComment, setCommentPrivate, type Comment } from '@/model/comments'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { begunIn } from '@/services/begun'
import { answerOf } from '@/services/dialogs'
import { writeNote } from '@/components/writeNote'
import type { CallParams } from '@/services/params'
import type { Reply } from '@/services/reply'
import { askCard } from '../page/askCard'
import { editComment, type CommentWords } from './dialogs'

interface CommentVars {
  devent?: DEvent
  /** what a new comment stands under */
  target?: { idCode?: string }
  /** what a new answer answers */
  comment?: Comment
  title?: string
}
type EditParams = CallParams<CommentVars> & { object?: Partial<Comment> }

const { executeBffAction } = $utils.uiService
const unfinished = begunIn<CommentWords>('comments')

async function create({ object = {}, vars = {} }: EditParams): Promise<Comment> {
  const { comment, target } = vars
  const { result } = comment?.idCode
    ? await executeBffAction(addReply, { vars: { object: { ...object, ref: { idCode: comment.idCode } } } })
    : await executeBffAction(addComment, { vars: { object: { ...object, target: { idCode: target?.idCode ?? '' } } } })
  return result
}

/** The comment with what its editor answered. Somebody who opens it to others, or closes it, starts a new list. */
const withAnswer = (
  comment: Comment,
  { text, attachments, links = comment.links, isPrivate }: Partial<Comment>,
): Comment => ({
  ...comment,
  text,
  attachments,
  links,
  ...(isPrivate !== comment.isPrivate && { isPrivate, whiteList: [] }),
})

/**
 * Lets the user write a comment or an answer, or change one. A new one exists before its editor opens, so that files
 * have a place, and goes again when he gives up; then this rejects. What the server refuses stays offered, and what was
 * interrupted waits for him where he began it.
 */
export async function showEditComment(params: EditParams): Promise<Comment> {
  const { object, vars = {} } = params
  const made = object?.idCode ? undefined : await create(params)
  const place = object?.idCode ?? vars.comment?.idCode ?? vars.target?.idCode ?? ''
  const keep = (words?: CommentWords) => unfinished.keep(place, words)
  let left = unfinished.of(place)
  const begun = made ?? (object as Comment)
  return writeNote(begun, {
    async ask(comment) {
      const given = { object: comment, vars: { placeholder: '请输入', ...vars, saved: object?.text, left, keep } }
      left = undefined
      return withAnswer(comment, await answerOf(editComment, given, vars.title))
    },
    async save({ isPrivate, whiteList, ...comment }) {
      // its author may have hidden it on another phone since it was shown here
      const visible = isPrivate === begun.isPrivate ? {} : { isPrivate, whiteList }
      await executeBffAction(saveComment, { vars: { object: { ...comment, ...visible } } })
      keep()
    },
    giveUp() {
      keep()
      if (made) executeBffAction(deleteComment, { object: { idCode: made.idCode } }).catch(() => undefined)
    },
  })
}

/** Lets the author say who sees his comment. Rejects without a reason when he gives up. */
export async function showSetCommentAuth(
  params: CallParams<{ devent?: DEvent; container?: string }> & { object: Comment },
): Promise<Comment> {
  const { object, vars } = params
  const { isPrivate, whiteList } = await askCard<Comment>('CrdContentLinkAuth', {
    ...params,
    container: vars?.container,
  })
  const visible = { isPrivate, whiteList }
  await executeBffAction(setCommentPrivate, { object: { idCode: object.idCode }, vars: visible })
  return Object.assign(object, visible)
}

export async function delCommentWithConfirm({ object }: { object: Comment }): Promise<Reply<Comment>> {
  const { confirm } = await modal({ title: '询问', content: '确定要删除评论吗?' })
  if (!confirm) return Promise.reject()
  const reply = await executeBffAction(deleteComment, { object: { idCode: object.idCode } })
  return { ...reply, result: object }
}
