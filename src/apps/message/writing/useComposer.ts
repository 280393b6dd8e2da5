import { computed, onBeforeUnmount, ref, watch } from 'vue'
import { toast } from '@/kit/voices'
import { addNoticeContent, type Message, type Topic } from '@/model/messages'
import type { UserRecord } from '@/model/objects'
import { $utils } from '@/services'
import { begunIn } from '@/services/begun'
import { fileUploader } from '@/services/files/fileUploader'
import { answeredTo } from '../room/messageTexts'
import { dropContent, type Draft } from './outbox'

const { uiService } = $utils

const fresh = (): Draft => ({
  preMessage: null,
  receivers: [],
  isPrivate: false,
  content: { text: '', links: [], attachments: [], relatedTos: [] },
  tags: [],
})

/** Files go with the room's page, and whoever comes back hears that. */
type Begun = Draft & { hadFiles?: boolean }
/** Phones end an app that is out of sight, so it lies in the storage. */
const begun = begunIn<Begun>('messages')

/** The message that is being written. */
export function useComposer(
  { idCode: room }: Pick<Topic, 'idCode'>,
  send: (message: Draft) => unknown,
  isUploading: () => boolean,
) {
  const { hadFiles = false, ...known }: Begun = begun.of(room) ?? fresh()
  const draft = ref<Draft>(known)
  /** files are missing that were chosen before */
  const isCut = ref(hadFiles)
  const hasFiles = computed(() => {
    const { attachments, links } = draft.value.content
    return attachments.length + links.length > 0 || isUploading()
  })
  watch(hasFiles, has => has && (isCut.value = false))
  const isEmpty = computed(() => {
    const { text, links, attachments, relatedTos } = draft.value.content
    return !text.trim() && !links.length && !attachments.length && !relatedTos.length
  })

  /** Files need something that holds them; two that are picked at once share it. */
  let holder: Promise<unknown> | undefined
  function needHolder() {
    const { content } = draft.value
    if (content.idCode) return Promise.resolve()
    return (holder ??= uiService
      .executeBffAction(addNoticeContent)
      .then(({ result }) => Object.assign(content, result))
      .finally(() => (holder = undefined)))
  }
  /** Files go at once; text, quote and people stay. */
  function clearFiles() {
    const { text, relatedTos, idCode } = draft.value.content
    if (idCode) fileUploader.removeUploadContent(idCode)
    dropContent(draft.value)
    draft.value.content = { ...fresh().content, text, relatedTos }
  }
  const kept = computed((): Begun | undefined => {
    const { content, ...rest } = draft.value
    const { text, relatedTos } = content
    const hadFiles = hasFiles.value || isCut.value
    if (!text.trim() && !relatedTos.length && !rest.preMessage && !hadFiles) return undefined
    return { ...rest, hadFiles, content: { ...fresh().content, text, relatedTos: [...relatedTos] } }
  })
  watch(kept, draft => begun.keep(room, draft))
  onBeforeUnmount(clearFiles)

  function submit() {
    if (isUploading()) return toast('有附件正在上传或上传出错，请检查')
    if (isEmpty.value) return
    if (draft.value.isPrivate && !draft.value.receivers.length) return toast('请先选择接收人')
    const sent = draft.value
    // what is typed from now on belongs to the next message
    draft.value = fresh()
    isCut.value = false
    send(sent)
  }

  /** A tag says what kind of answer it is. */
  function quote(message: Message | null, tag?: string) {
    draft.value.preMessage = message
    draft.value.tags = tag ? [tag] : []
    if (message?.isPrivate) Object.assign(draft.value, { isPrivate: true, receivers: answeredTo(message) })
  }
  const address = (receivers: UserRecord[], isPrivate: boolean) => Object.assign(draft.value, { receivers, isPrivate })

  return { draft, isCut, isEmpty, needHolder, submit, quote, address, clearFiles }
}
