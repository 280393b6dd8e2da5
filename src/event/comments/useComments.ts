import { computed, ref, watch } from 'vue'
import { dispatch } from '@/apps/actions'
import { onReconnect } from '@/components/onReconnect'
import { usePage } from '@/kit/pages'
import { countComments, listComments, type Comment, type Commented } from '@/model/comments'
import { ContentClass } from '@/model/eventClasses'
import { isClass } from '@/model/objects'
import { $utils } from '@/services'
import { isRefusal, showFailure } from '@/services/failure'
import { silently } from '@/services/gateway'
import { useEvent } from '../eventContext'

export interface CommentListProps {
  /** what the comments stand under; it knows their number */
  obj: Commented
  readonly?: boolean
  /** read only, also where everybody may comment */
  frozen?: boolean
  isFocus?: boolean
  /** a length, beyond which the open list scrolls */
  maxHeight?: string
  /** the list starts open */
  expanded?: boolean
}
interface CommentEvents {
  focus(): void
  /** there is another one, or one less, or one says something else */
  changed(): void
}

const { uiService, qnLogs } = $utils

/** The comments below a content. They are counted first, and loaded as a whole when the user opens them. */
export function useComments(props: Readonly<CommentListProps>, tell: CommentEvents) {
  const page = usePage()
  const event = useEvent()
  const devent = event?.devent
  const isOpen = ref(!!props.expanded)
  const isLoading = ref(false)
  const hasFailed = ref(false)
  const focusId = ref('')

  const comments = ref<Comment[]>([])
  const count = computed(() => props.obj._commentCount ?? 0)
  const canEdit = computed(
    () =>
      !props.frozen &&
      !isClass(props.obj, ContentClass.SnapshotContent) &&
      (!!devent?.settings?.allowComment || !props.readonly),
  )

  function keep(list: Comment[]) {
    comments.value = list
    Object.assign(props.obj, { _commentCount: list.length })
  }
  const renew = (changed: Comment) =>
    keep(comments.value.map(comment => (comment.idCode === changed.idCode ? { ...comment, ...changed } : comment)))

  async function load(): Promise<void> {
    const { obj } = props
    const { value: shown } = comments
    isLoading.value = !comments.value.length
    hasFailed.value = false
    try {
      const { result } = await uiService.executeBffAction(listComments, { object: { idCode: obj.idCode } })
      if (obj.idCode === props.obj.idCode) {
        // it may not know what the user has done since
        if (comments.value !== shown) return await silently(load)
        keep(result ?? [])
      }
    } catch (error) {
      qnLogs.log('查询评论出错', error)
      hasFailed.value = isLoading.value
    }
    isLoading.value = false
  }

  async function queryCount() {
    const { obj } = props
    const reply = await uiService.executeBffAction(countComments, { object: { idCode: obj.idCode } }).catch(() => null)
    obj._commentCount = reply?.result?.count
  }

  /** An open list is loaded anew, since others may have said something. */
  async function refresh() {
    if (!props.obj.idCode) return
    if (isOpen.value) await silently(load)
    else if (props.obj._commentCount === undefined) await silently(queryCount)
  }
  onReconnect(() => hasFailed.value && load())
  watch(
    () => props.obj.idCode,
    () => {
      comments.value = []
      void refresh()
    },
    { immediate: true },
  )
  watch(
    () => props.isFocus,
    focused => focused || (focusId.value = ''),
  )

  function focus(idCode = '') {
    tell.focus()
    focusId.value = idCode
  }

  async function toggle() {
    isOpen.value = !isOpen.value
    if (isOpen.value) await load()
  }

  /** What a colleague has deleted meanwhile, the comment or all that it stands under, goes from the page too. */
  function failed(error: unknown) {
    showFailure(error)
    if (isRefusal(error)) event?.refresh({ hideLoading: true })
  }

  /** Whoever gives up is told nothing; what failed has been said. */
  const edit = (object: Partial<Comment> | undefined, vars: { target?: Commented; comment?: Comment; title: string }) =>
    dispatch('apps/durationevent/showEditComment', { sender: page, object, vars: { devent, ...vars } }).catch(failed)

  async function show(comment?: Comment | void) {
    if (!comment) return
    if (!isOpen.value) await toggle()
    keep([...comments.value.filter(({ idCode }) => idCode !== comment.idCode), comment])
    tell.changed()
    focus(comment.idCode)
  }

  const add = async () => show(await edit(undefined, { target: props.obj, title: '添加评论' }))

  /** An answer is for those who see what it answers. */
  const reply = async (comment: Comment) => {
    const { isPrivate, whiteList } = comment
    await show(await edit({ isPrivate, whiteList }, { comment, title: '回复' }))
  }

  async function change(comment: Comment) {
    const saved = await edit(comment, { title: '修改' })
    if (!saved) return
    renew(saved)
    tell.changed()
    focus(comment.idCode)
  }

  async function remove(comment: Comment) {
    try {
      await dispatch('apps/durationevent/delCommentWithConfirm', { object: comment })
    } catch (error) {
      return failed(error)
    }
    keep(comments.value.filter(({ idCode }) => idCode !== comment.idCode))
    tell.changed()
  }

  /** Whoever gives up changes nothing. */
  const setVisibility = (object: Comment) =>
    dispatch('apps/durationevent/showSetCommentAuth', { sender: page, object, vars: { devent } }).then(renew, failed)

  return {
    devent,
    comments,
    count,
    canEdit,
    isOpen,
    isLoading,
    hasFailed,
    focusId,
    refresh,
    focus,
    toggle,
    add,
    reply,
    change,
    remove,
    setVisibility,
  }
}
