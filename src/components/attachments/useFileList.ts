import { computed, nextTick, onBeforeUnmount, shallowReactive, shallowRef, toRaw, triggerRef, watch } from 'vue'
import { dispatch } from '@/apps/actions'
import { toast } from '@/kit/voices'
import type { PickedFile } from '@/kit/media'
import { holdUnsaved } from '@/kit/unsaved'
import type { Attachment } from '@/model/events'
import { UploadRefusal } from '@/model/files'
import { $utils } from '@/services'
import { Failure, showFailure } from '@/services/failure'
import { FileService } from '@/services/files/fileService'
import { FileState, fileUploader } from '@/services/files/fileUploader'
import { byName, isLocked, isTile, toAttachment, toItem, uploadState, type FileItem } from './fileItems'
import type { FileHolder, FileProps } from './options'
import { accepted, newItem } from './pickedFiles'

type Notice = (name: string, data?: unknown) => void

/** The files of one holder: those that it has, those on their way to it, and what an editor hasn't saved yet. */
export function useFileList(props: FileProps, notice: Notice) {
  const items = shallowRef<FileItem[]>([])
  const setItems = (files: FileItem[]) => void (items.value = files.map(file => shallowReactive(file)))
  const pending = { uploaded: new Set<string>(), deleted: new Set<string>() }
  const hasPending = () => pending.uploaded.size + pending.deleted.size > 0
  const pendingFiles = () => ({ uploaded: [...pending.uploaded], deleted: [...pending.deleted] })
  const forget = () => [pending.uploaded, pending.deleted].forEach(list => list.clear())

  /** Thousands may be stored, and watching them all takes longer than drawing what is near. */
  const read = computed(() => items.value.map(item => (toRaw(item).idCode ? toRaw(item) : item)))
  const state = computed(() => uploadState(props.object.idCode ?? '', read.value))
  // one that failed is known here alone
  holdUnsaved(() => !props.options?.readonly && state.value.total > 0)
  const report = () => notice('updateUploadState', state.value)
  const shown = (isWanted: (item: FileItem) => boolean) =>
    computed(() => byName(read.value.filter(isWanted)).map(item => shallowReactive(item)))
  const tiles = shown(item => props.layout !== 'list' && isTile(item))
  const rows = shown(item => props.layout === 'list' || !isTile(item))
  const getAttachments = () => read.value.filter(({ idCode }) => idCode).map(toAttachment)

  /** What is on its way, or waits to be saved, isn't overwritten by what the server knows. */
  function setup(holder: FileHolder = props.object) {
    const run = fileUploader.getUploadContent(holder)
    const isBusy = !props.options?.readonly && items.value.some(({ idCode }) => !idCode)
    if (!run && (hasPending() || isBusy)) return
    const known = new Map(read.value.map(item => [item.idCode, item.id]))
    setItems(
      run
        ? (run.attachments as FileItem[])
        : (toRaw(holder.attachments) ?? []).map(file => toItem(file, known.get(file.idCode))),
    )
    if (run) upload()
  }

  function upload() {
    const { cacheMode, storeType } = props.options ?? {}
    const object = props.object as { idCode: string }
    const isShown = () => props.object.idCode === object.idCode
    fileUploader.addUploadContent({
      object,
      attachments: items.value,
      cached: cacheMode,
      storeType,
      events: {
        onStart: file => isShown() && notice('setFocusFileId', { focusFileId: (file as FileItem).id }),
        onSuccess(file, { content }) {
          const { lastModifyTime, lastModifyUser } = content ?? {}
          if (lastModifyTime) Object.assign(object, { lastModifyTime, lastModifyUser })
          if (cacheMode) pending.uploaded.add(file.idCode)
          else if (!isLocked(file)) void dispatch('apps/durationevent/addRecentAttachment', recent(file))
          if (isShown()) report()
        },
        onFail(file, error) {
          $utils.qnLogs.log('uploadFail', error)
          showFailure(error, '上传附件失败')
          // it had arrived, and somebody has removed it since
          if ((error as Failure).code === UploadRefusal.removed) setItems(items.value.filter(item => item !== file))
          notice('attachmentUploadError', file)
          if (isShown()) report()
        },
        onFinish: () => isShown() && settle(),
      },
    })
    report()
  }
  const recent = (object: Attachment) => ({ object, owner: props.owner })

  /** The holder's owner takes over the list once nothing is on its way and nothing has failed. */
  function settle() {
    if (!state.value.total) notice('attachmentUploaded', getAttachments())
    report()
  }

  const room = () => (props.options?.maxCount || Infinity) - items.value.length
  /** Those that there is room for. Nobody should believe that the others came along. */
  function fitting<File>(files: File[]): File[] {
    if (files.length > room()) toast(`最多添加${props.options?.maxCount}个附件`)
    return files.slice(0, Math.max(0, room()))
  }
  /** Asked for only now, since a picker opens for nobody whose tap had to wait. */
  async function needHolder() {
    await props.options?.needHolder?.()
    // the list takes over its new holder first
    await nextTick()
  }
  async function addItems(files: PickedFile[], more = {}) {
    const taken = accepted(fitting(files), !!props.options?.storeType)
    if (!taken.length) return
    if (props.options?.needHolder) await needHolder()
    setItems([...items.value, ...taken.map(file => newItem(props.object as { idCode: string }, file, more))])
    upload()
    notice('contentChanged', { fileList: items.value })
  }

  async function addRecent(attachments: Attachment[]) {
    const shownIds = new Set(items.value.map(({ idCode }) => idCode))
    const wanted = fitting(attachments.filter(({ idCode }) => !shownIds.has(idCode)))
    if (!wanted.length) return
    await needHolder()
    const params = { content: { idCode: props.object.idCode }, attachments: wanted }
    const copied = await dispatch('apps/durationevent/copyAttachments', params as never).catch(() => null)
    const copies = copied?.result ?? []
    if (!copies.length) return toast('获取附件出错，可能源文件已被锁定或删除')
    if (copies.length < wanted.length) toast('部分文件被锁定，无法复制，请检查')
    setItems([...items.value, ...copies.map(copy => toItem(copy))])
    upload()
    settle()
    notice('contentChanged', { fileList: items.value })
  }

  /** Its place follows from its name. */
  function rename(item: FileItem, filename?: string) {
    item.filename = filename
    triggerRef(items)
  }

  function retry(item: FileItem) {
    item.state = FileState.waiting
    upload()
  }

  /** Gone at once, and back when the server refuses. */
  async function remove(item: FileItem) {
    const { cacheMode } = props.options ?? {}
    const removed = items.value.find(({ id }) => id === item.id)
    if (!removed) return
    setItems(items.value.filter(file => file !== removed))
    const object = props.object as { idCode: string }
    try {
      await fileUploader.removeUploadFile({ object, fileInfo: removed }, cacheMode)
    } catch (error) {
      setItems([...items.value, removed])
      return showFailure(error)
    }
    // what the editor brought along itself was never there for anybody
    if (pending.uploaded.delete(item.idCode)) void FileService.abortCache({ uploaded: [item.idCode], deleted: [] })
    else if (cacheMode && item.idCode) pending.deleted.add(item.idCode)
    void dispatch('apps/durationevent/delRecentAttachment', { object: item })
    notice('deleteAttachment', item)
    notice('contentChanged', { fileList: items.value })
    settle()
  }

  /** They waited too long. Their user hears which, and may choose them again before he saves the rest. */
  function dropGone(gone: string[]): never {
    const names = items.value.filter(({ idCode }) => gone.includes(idCode)).map(({ filename }) => filename)
    gone.forEach(idCode => pending.uploaded.delete(idCode))
    setItems(items.value.filter(({ idCode }) => !gone.includes(idCode)))
    throw new Failure(`${names.join('、')}已失效，请重新添加`)
  }
  /** An editor's end: everything that it did to the files counts now, or never happened. */
  async function saveAttachments(holder: FileHolder = props.object) {
    const saved = hasPending() ? await FileService.saveCache(pendingFiles()) : undefined
    if (saved?.result?.gone) dropGone(saved.result.gone)
    forget()
    holder.attachments = getAttachments()
  }
  async function abortAttachments() {
    if (!props.options?.cacheMode) return
    fileUploader.removeUploadContent(props.object.idCode ?? '')
    const files = pendingFiles()
    forget()
    if (files.uploaded.length) await FileService.abortCache(files).catch(() => undefined)
  }

  setup()
  watch(
    () => props.object.idCode,
    (_idCode, before) => {
      if (before) {
        void abortAttachments()
        setItems([])
      }
      setup()
      // what failed for the former holder doesn't hold this one up
      report()
    },
  )
  watch(
    () => props.object.attachments,
    () => setup(),
  )
  onBeforeUnmount(abortAttachments)

  return {
    tiles,
    rows,
    items,
    state,
    setup,
    upload,
    room,
    addItems,
    addRecent,
    rename,
    retry,
    remove,
    getAttachments,
    saveAttachments,
    abortAttachments,
    hasPending,
  }
}
