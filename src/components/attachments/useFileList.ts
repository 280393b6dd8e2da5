import { computed, nextTick, onBeforeUnmount, shallowReactive, shallowRef, toRaw, triggerRef, watch } from 'vue'
import { dispatch } from '@/apps/actions'
import { onPublished } from '@/components/onPublished'
import { toast } from '@/kit/voices'
import type { PickedFile } from '@/kit/media'
import { holdUnsaved } from '@/kit/unsaved'
import { ATTACHMENT } from '@/model/eventClasses'
import type { Attachment } from '@/model/events'
import { HOLDER_GONE, UploadRefusal } from '@/model/files'
import { $utils } from '@/services'
import { showFailure, type Failure } from '@/services/failure'
import { FileState, fileUploader } from '@/services/files/fileUploader'
import { byName, isLocked, isTile, toAttachment, toItem, uploadState, type FileItem } from './fileItems'
import type { FileHolder, FileProps } from './options'
import { accepted, newItem } from './pickedFiles'
import { useUnsavedFiles } from './useUnsavedFiles'

type Notice = (name: string, data?: unknown) => void

/** The files of one holder: those that it has, and those on their way to it. */
export function useFileList(props: FileProps, notice: Notice) {
  const items = shallowRef<FileItem[]>([])
  const setItems = (files: FileItem[]) => void (items.value = files.map(file => shallowReactive(file)))
  const isEdited = () => !!props.options?.cacheMode
  /** What the holder's page was sending when its editor opened. It goes on, whatever becomes of the editor. */
  const coming = shallowRef<FileItem[]>([])

  /** Thousands may be stored, and watching them all takes longer than drawing what is near. */
  const read = computed(() => items.value.map(item => (toRaw(item).idCode ? toRaw(item) : item)))
  const state = computed(() => uploadState(props.object.idCode ?? '', read.value))
  // one that failed is known here alone
  holdUnsaved(() => !props.options?.readonly && state.value.total > 0)
  const report = () => notice('updateUploadState', state.value)
  // several may show the files of one holder, of which the queue tells the last
  watch(() => JSON.stringify(state.value), report, { flush: 'sync' })
  const shown = (isWanted: (item: FileItem) => boolean) =>
    computed(() => byName([...read.value, ...coming.value].filter(isWanted)).map(item => shallowReactive(item)))
  const tiles = shown(item => props.layout !== 'list' && isTile(item))
  const rows = shown(item => props.layout === 'list' || !isTile(item))
  const getAttachments = () => read.value.filter(({ idCode }) => idCode).map(toAttachment)
  const unsaved = useUnsavedFiles({ items, setItems, copy, getAttachments })

  /** What waits to be saved isn't overwritten by what the server knows, and what is on its way stands beside it. */
  function setup(holder: FileHolder = props.object) {
    if (isEdited() && (unsaved.hasAny() || state.value.total)) return
    const known = new Map(read.value.map(item => [item.idCode, item.id]))
    const stored = (toRaw(holder.attachments) ?? []).map(file => toItem(file, known.get(file.idCode)))
    const storedIds = new Set(stored.map(({ idCode }) => idCode))
    const sent = (fileUploader.getUploadContent(holder)?.attachments ?? []) as FileItem[]
    const missing = [...new Set([...coming.value, ...sent, ...items.value.filter(isHomeless)])].filter(
      ({ idCode }) => !idCode || !storedIds.has(idCode),
    )
    if (isEdited()) coming.value = missing
    setItems(isEdited() ? stored : [...stored, ...missing])
    if (sent.length && !isEdited()) upload()
  }

  function keep(holder: FileHolder, file: FileItem) {
    const kept = (holder.attachments ??= [])
    if (!kept.some(({ idCode }) => idCode === file.idCode)) kept.push(toAttachment(file))
  }
  function drop({ attachments = [] }: FileHolder, { idCode }: FileItem) {
    const at = attachments.findIndex(file => file.idCode === idCode)
    if (at >= 0) attachments.splice(at, 1)
  }

  /** chosen before there was anything that could hold it */
  const isHomeless = ({ idCode, content }: FileItem) => !idCode && !content?.idCode
  /** Without a network they wait here, as all others that couldn't be sent: nobody takes the same photo twice. */
  async function findHome() {
    const homeless = items.value.filter(isHomeless)
    try {
      await needHolder()
    } catch (error) {
      for (const file of homeless) file.state = FileState.failed
      return showFailure(error)
    }
    for (const file of homeless) file.content = { idCode: props.object.idCode! }
    if (!isLeft) upload()
  }

  let isLeft = false
  function upload(): unknown {
    if (props.options?.needHolder && items.value.some(isHomeless)) return findHome()
    const { cacheMode, storeType } = props.options ?? {}
    const holder = props.object
    const object = holder as { idCode: string }
    const isShown = () => !isLeft && props.object.idCode === object.idCode
    fileUploader.addUploadContent({
      object,
      attachments: items.value.filter(({ idCode }) => !idCode),
      cached: cacheMode,
      storeType,
      events: {
        onStart: file => isShown() && notice('setFocusFileId', { focusFileId: (file as FileItem).id }),
        onSuccess(file, { content }) {
          const { lastModifyTime, lastModifyUser } = content ?? {}
          if (lastModifyTime) Object.assign(object, { lastModifyTime, lastModifyUser })
          if (cacheMode) unsaved.uploaded.add(file.idCode)
          // a message may still be given up
          else if (!isLocked(file) && !storeType) void dispatch('apps/durationevent/addRecentAttachment', recent(file))
          // whoever shows the holder next finds it there, also when another one has failed
          if (!cacheMode) keep(holder, file as FileItem)
        },
        onFail(file, error) {
          $utils.qnLogs.log('uploadFail', error)
          showFailure(error, '上传附件失败')
          // somebody has removed it since it arrived, or what it was for
          if (([UploadRefusal.removed, HOLDER_GONE] as unknown[]).includes((error as Failure).code))
            fileUploader.removeUploadFile({ object, fileInfo: file }, cacheMode).catch(() => undefined)
          notice('attachmentUploadError', file)
        },
        onRemoved: file => setItems(items.value.filter(item => item !== file)),
        onFinish: () => isShown() && settle(),
      },
    })
  }
  const recent = (object: Attachment) => ({ object, owner: props.owner })

  /** The holder's owner takes over the list once nothing is on its way and nothing has failed. */
  function settle() {
    if (!state.value.total) notice('attachmentUploaded', getAttachments())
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
    setItems([...items.value, ...taken.map(file => newItem(props.object as { idCode: string }, file, more))])
    const sent = upload()
    notice('contentChanged', { fileList: items.value })
    await sent
  }

  async function copy(attachments: Attachment[], cached = false) {
    const params = { content: { idCode: props.object.idCode }, attachments, cached }
    const { result } = await dispatch('apps/durationevent/copyAttachments', params as never)
    if (result.length && result.length < attachments.length) toast('部分文件被锁定，无法复制，请检查')
    return result.map(file => toItem(file))
  }
  /** An editor shows the files themselves, and copies them when it is saved. */
  async function addRecent(attachments: Attachment[]) {
    const shownIds = new Set(items.value.map(({ idCode }) => idCode))
    const wanted = fitting(attachments.filter(({ idCode }) => !shownIds.has(idCode)))
    if (!wanted.length) return
    await needHolder()
    const copies = await copy(wanted, isEdited()).catch(() => [])
    if (!copies.length) return toast('获取附件出错，可能源文件已被锁定或删除')
    for (const file of copies)
      if (isEdited()) unsaved.copied.add(file.idCode)
      else keep(props.object, file)
    setItems([...items.value, ...copies])
    settle()
    notice('contentChanged', { fileList: items.value })
  }

  /** Whoever shows the holder next reads it from its record. Its place follows from its name. */
  function take(changed: Pick<Attachment, 'idCode'>) {
    const files = [...items.value, ...coming.value, ...(toRaw(props.object.attachments) ?? [])]
    const found = files.filter(({ idCode }) => idCode === changed.idCode)
    for (const file of found) Object.assign(file, changed)
    if (found.length) triggerRef(items)
  }
  /** A new name or a lock counts at once, also for the page below an editor. */
  function change(item: FileItem, changes: Partial<Attachment>) {
    const { idCode, classCodes } = item
    const changed = { idCode, classCodes, ...changes }
    take(changed)
    void $utils.publish(null, changed)
    // he may take it along again from there
    if (!unsaved.uploaded.has(idCode))
      void dispatch('apps/durationevent/addRecentAttachment', recent({ ...item, ...changed }))
  }
  onPublished(null, ATTACHMENT, (_topic, changed) => take(changed))

  function retry(item: FileItem) {
    item.state = FileState.waiting
    const run = coming.value.includes(item) && fileUploader.getUploadContent(props.object)
    if (run) fileUploader.addUploadContent(run)
    else upload()
  }

  /** Gone at once, and back when the server refuses. */
  async function remove(item: FileItem) {
    const lists = [items, coming]
    const list = lists.find(({ value }) => value.some(({ id }) => id === item.id))
    const removed = list?.value.find(({ id }) => id === item.id)
    if (!list || !removed) return
    const isPending = isEdited() && (!!removed.idCode || !coming.value.includes(removed))
    list.value = list.value.filter(file => file !== removed)
    const object = props.object as { idCode: string }
    try {
      await fileUploader.removeUploadFile({ object, fileInfo: removed }, isPending)
    } catch (error) {
      list.value = [...list.value, removed]
      return showFailure(error)
    }
    if (!isEdited()) drop(props.object, item)
    const isCopy = unsaved.copied.has(item.idCode)
    unsaved.remove(item, isPending)
    if (!isCopy) void dispatch('apps/durationevent/delRecentAttachment', { object: item })
    notice('deleteAttachment', item)
    notice('contentChanged', { fileList: items.value })
    settle()
  }

  async function abortAttachments(idCode = props.object.idCode) {
    if (!isEdited()) return
    fileUploader.removeUploadContent(idCode ?? '', true)
    await unsaved.drop()
  }

  setup()
  watch(
    () => props.object,
    () => items.value.some(isHomeless) && setItems(items.value.filter(file => !isHomeless(file))),
  )
  watch(
    () => props.object.idCode,
    (_idCode, before) => {
      if (before) {
        void abortAttachments(before)
        setItems([])
        coming.value = []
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
  onBeforeUnmount(() => {
    isLeft = true
    void abortAttachments()
  })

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
    change,
    retry,
    remove,
    getAttachments,
    /** An editor's end: everything that it did to the files counts now. */
    saveAttachments: (holder = props.object, isListed = false) => unsaved.save(holder, isListed),
    abortAttachments: () => abortAttachments(),
    hasPending: unsaved.hasAny,
    /** as many as go on by themselves beside an editor */
    comingCount: () => coming.value.length,
    isCopyOf: ({ idCode }: FileItem) => unsaved.copied.has(idCode),
  }
}
