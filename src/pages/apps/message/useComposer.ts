/*
 * Holds one draft from the first letter until it is sent. Files hang on a record that is created
 * on the server when first needed and whose id is kept in the draft's content. Each way of giving
 * up a draft must therefore delete that record, while a sent message keeps it.
 */
import { computed, onBeforeUnmount, ref } from 'vue'
import { toast } from '@/kit/voices'
import { addNoticeContent, deleteNoticeContent, type Message, type MessageToSend } from '@/model/messages'
import type { UserRecord } from '@/model/objects'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { fileUploader } from '@/services/fileUploader'
import { answeredTo } from './messageTexts'

const { uiService, qnLogs } = $utils

export interface Draft extends Omit<MessageToSend, 'preMessage'> {
  preMessage: Message | null
}
/**
 * A new object each time, so that no two drafts share their lists.
 */
const fresh = (): Draft => ({
  preMessage: null,
  receivers: [],
  isPrivate: false,
  content: { text: '', links: [], attachments: [], relatedTos: [] },
})

/** The message that is being written, until the server has it. */
export function useComposer(send: (message: MessageToSend) => Promise<unknown>, isUploading: () => boolean) {
  const draft = ref(fresh())
  // Blanks alone don't count as text, and neither a quoted message nor receivers make a draft
  // worth sending.
  const isEmpty = computed(() => {
    const { text, links, attachments, relatedTos } = draft.value.content
    return !text.trim() && !links.length && !attachments.length && !relatedTos.length
  })

  /** Files need something that holds them; two that are picked at once share it. */
  let holder: Promise<unknown> | undefined
  function needHolder() {
    const { content } = draft.value
    if (content.idCode) return Promise.resolve()
    // Cleared when settled, so after a failure the next file asks again.
    return (holder ??= uiService
      .executeBffAction(addNoticeContent)
      .then(({ result }) => Object.assign(content, result))
      .finally(() => (holder = undefined)))
  }
  /** Of a message that is never sent, nothing stays on the server. */
  function dropHolder({ content: { idCode } }: Draft) {
    if (!idCode) return
    fileUploader.removeUploadContent(idCode)
    uiService
      .executeBffAction(deleteNoticeContent, { object: { idCode } })
      .catch(error => qnLogs.log('删除消息内容出错', error))
  }
  // A message being sent is no longer in `draft`, so leaving the page doesn't delete its files.
  onBeforeUnmount(() => dropHolder(draft.value))

  async function submit() {
    if (isUploading()) return toast('有附件正在上传或上传出错，请检查')
    if (isEmpty.value) return
    const sent = draft.value
    // what is typed from now on belongs to the next message
    draft.value = fresh()
    try {
      await send(sent)
    } catch (error) {
      showFailure(error, '发送失败')
      // The refused message comes back only if nothing has been written meanwhile; otherwise the
      // newer draft stays and the old one's files are deleted.
      if (isEmpty.value) draft.value = sent
      else dropHolder(sent)
    }
  }

  function quote(message: Message) {
    draft.value.preMessage = message
    // An answer to a private message is private too. Quoting a public one leaves the receivers as
    // they are.
    if (message.isPrivate) Object.assign(draft.value, { isPrivate: true, receivers: answeredTo(message) })
  }
  const address = (receivers: UserRecord[], isPrivate: boolean) => Object.assign(draft.value, { receivers, isPrivate })
  function clearFiles() {
    dropHolder(draft.value)
    const { text, relatedTos } = draft.value.content
    // The new content has no id, so the next file gets a holder of its own. Links go along with
    // the attachments.
    draft.value.content = { ...fresh().content, text, relatedTos }
  }

  return { draft, isEmpty, needHolder, submit, quote, address, clearFiles }
}
