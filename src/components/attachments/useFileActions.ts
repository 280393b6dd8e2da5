/*
 * Decides what happens when the user opens, saves, renames, locks, scans or deletes one file, and
 * builds the menu of those choices. The caller hands in callbacks for what belongs to it: showing
 * a picture, retrying, removing and writing changes. Whatever needs the file's bytes goes through
 * `fetchFile`, which keeps the copy in the item's `localUrl`, so that a later call finds it there.
 * `menuOf` decides what is offered and binds each action to the item; the side tools and the
 * action sheet both draw on it.
 */
import type { Component } from 'vue'
import { IconDownload, IconEye, IconLockOpen } from '@tabler/icons-vue'
import { dispatch } from '@/apps/actions'
import { assetUrl } from '@/kit/assets'
import { audioPlayer } from '@/kit/audioPlayer'
import { localFiles } from '@/kit/localFiles'
import { navigateTo, usePage } from '@/kit/pages'
import { onPhone } from '@/kit/phone'
import { loadPicture } from '@/kit/pictures'
import { readPicture } from '@/kit/qrReader'
import { actionSheet, hideLoading, modal, showLoading, toast } from '@/kit/voices'
import type { Attachment } from '@/model/events'
import { lockFile, unlockFile } from '@/model/files'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { FileService } from '@/services/files/fileService'
import { FileState } from '@/services/files/fileUploader'
import { isDocument } from './documents'
import { isLocked, pictureOf, type FileItem } from './fileItems'
import type { FileEntry } from './options'

const { DC, qnLogs, uiService } = $utils

interface Files {
  isReadonly(): boolean
  mayLock?(): boolean
  mayRename?(item: FileItem): boolean
  entriesOf?(item: FileItem): FileEntry[]
  showPicture(item: FileItem): unknown
  /** another page opens, which the picture would hide */
  leavePicture(): unknown
  /** a new name or a lock, of which others who show it hear */
  change?(item: FileItem, changes: Partial<Attachment>): unknown
  retry(item: FileItem): unknown
  remove(item: FileItem): unknown
}

export interface FileTool {
  title: string
  icon: Component
  run(): unknown
}
/**
 * The keys must equal the names that `menuOf` gives its entries, since `toolsOf` looks them up by
 * name. An entry without a key here, such as 重命名, stays in the menu alone.
 */
const TOOLS: Record<string, Omit<FileTool, 'run'>> = {
  在线浏览: { title: '浏览', icon: IconEye },
  保存: { title: '下载', icon: IconDownload },
  解锁: { title: '解锁', icon: IconLockOpen },
}

const sourceOf = ({ localUrl, previewUrl }: FileItem) => localUrl || assetUrl(previewUrl ?? '')

/** What the user does with a file that stands on the screen. */
export function useFileActions(files: Files) {
  // Without `mayLock` nobody is offered the lock, while renaming is open to whoever may edit. The
  // default `change` writes new values straight into the item.
  const {
    isReadonly,
    mayLock = () => false,
    mayRename = () => true,
    entriesOf = () => [],
    showPicture,
    leavePicture,
    change = Object.assign,
    retry,
    remove,
  } = files
  const page = usePage()

  /** A local copy. Undefined when there is none to be had, which the user has been told. */
  async function fetchFile(item: FileItem, failed = '下载附件失败'): Promise<string | undefined> {
    // Comes before `localUrl` is read, so that what it changes on the item counts in the next
    // line. A copy that is there is returned even for a locked file, as the lock is asked about
    // only after it.
    await FileService.forgetDeleted(item)
    if (item.localUrl) return item.localUrl
    if (isLocked(item)) return void toast('此文档禁止下载')
    // A progress above 0 means that a download is running. A second tap gets undefined at once,
    // and the first download goes on.
    if (item.progress) return
    item.progress = 1
    try {
      // Small steps are skipped to spare redraws. From 1, a report of 6 changes nothing and 7 is
      // written; the next must then be above 12.
      const onProgress = ({ progress }: { progress: number }) =>
        progress > item.progress + 5 && (item.progress = progress)
      item.localUrl = (await FileService.downloadStorage({ idCode: item.idCode, onProgress })).localUrl
      return item.localUrl
    } catch (error) {
      qnLogs.log('下载附件出错', error)
      toast(failed)
    } finally {
      // Reset on success and failure alike, or the check above would turn away every later call
      // for this item.
      item.progress = 0
    }
  }

  async function openFile(item: FileItem) {
    const path = await fetchFile(item)
    if (path) await localFiles.open(path, item.filename ?? '')
  }

  async function saveFile(item: FileItem) {
    const isPicture = item.fileType === DC.FileTypeStr_Image
    // The album takes pictures and videos on a phone. Anything else, and everything off a phone,
    // is opened instead.
    if (!onPhone || (!isPicture && item.fileType !== DC.FileTypeStr_Video)) return openFile(item)
    const path = await fetchFile(item)
    if (!path) return
    try {
      await localFiles.save(path, item.filename ?? '', isPicture ? 'photo' : 'video')
      toast(`${isPicture ? '图片' : '视频'}已经保存到您的相册`)
    } catch (error) {
      qnLogs.log('保存到相册出错', error)
      toast('保存失败')
    }
  }

  // The viewer is told of the file by its `idCode`, so one that is still being uploaded can't be
  // browsed.
  const mayBrowse = ({ idCode, filename }: FileItem) => !!idCode && isDocument(filename)
  const browse = ({ idCode, classCodes, filename }: FileItem) =>
    navigateTo({
      url: '/pages/apps/common/dialogs/DlgDocViewer',
      options: { body: { idCode, classCodes, filename } },
    })

  async function open(item: FileItem) {
    // A tap on a failed upload means another try. With an `idCode` the file has arrived, so it
    // opens as usual.
    if (item.state === FileState.failed && !item.idCode && !isReadonly()) return retry(item)
    if (mayBrowse(item)) return browse(item)
    const { fileType } = item
    if (fileType === DC.FileTypeStr_Image) {
      // a locked one is shown by its preview alone, which not every picture has
      const isShown = !isLocked(item) || (await loadPicture(assetUrl(pictureOf(item))).catch(() => undefined))
      return isShown ? showPicture(item) : toast('此文档禁止下载')
    }
    if (fileType !== DC.FileTypeStr_Voice && fileType !== DC.FileTypeStr_Video) return openFile(item)
    await FileService.forgetDeleted(item)
    // A local copy or the preview's address is played directly, and a download starts only when
    // there is neither.
    const source = sourceOf(item) || (await fetchFile(item))
    if (!source) return
    if (fileType === DC.FileTypeStr_Voice) return audioPlayer.toggle(source)
    await navigateTo({ url: '/pages/apps/durationevent/dialogs/media/DlgVideo', options: { source } })
  }

  async function rename(item: FileItem) {
    if (!item.idCode) return toast('请等待附件上传完成')
    const { idCode, filename } = item
    const events = { onConfirm: (name: unknown) => change(item, { filename: name as string }) }
    try {
      await dispatch('apps/durationevent/showRenameAttachment', { sender: page, object: { idCode, filename }, events })
      toast('修改完成')
    } catch (error) {
      showFailure(error)
    }
  }

  async function toggleLock(item: FileItem) {
    // Read before the call, because `change` alters the item and the last step must know how it
    // was before.
    const isOn = isLocked(item)
    try {
      const vars = { object: { idCode: item.idCode } }
      const { result } = await uiService.executeBffAction(isOn ? unlockFile : lockFile, { vars })
      const { classCodes, thumbnail, previewUrl } = result
      change(item, { classCodes, thumbnail, previewUrl })
    } catch (error) {
      return showFailure(error)
    }
    // Reached only when the server agreed. A file that has just been locked leaves the recent
    // ones; an unlocked one isn't put back.
    if (!isOn) await dispatch('apps/durationevent/delRecentAttachment', { object: item })
  }

  async function readCode(item: FileItem) {
    showLoading()
    const path = await fetchFile(item)
    if (!path) return hideLoading()
    // A picture that can't be loaded and one without a code end alike, in an undefined result and
    // the same toast.
    const result = await loadPicture(path)
      .then(readPicture)
      .catch(() => undefined)
    hideLoading()
    if (!result) return toast('未识别出二维码', { duration: 2500 })
    try {
      const led = await dispatch('apps/common/parseQRCode', { scanType: 'QR_CODE', result, hideLoading: true })
      if (led?.newPage) leavePicture()
    } catch (error) {
      // The error may be null, hence the empty object. One marked `shown` isn't told a second
      // time.
      const { message, shown } = (error ?? {}) as { message?: string; shown?: boolean }
      if (!shown) toast(`二维码解析失败${message ? `，${message}` : ''}`, { duration: 2500 })
    }
  }

  async function showOriginal(item: FileItem) {
    showLoading()
    const path = await fetchFile(item, '加载原图失败')
    hideLoading()
    // `localUrl` is set by now, so the menu no longer offers 显示原图 for this item.
    if (path) await showPicture(item)
  }

  async function askToRemove(item: FileItem) {
    if ((await modal({ title: '询问', content: '您确认要删除吗？' })).confirm) await remove(item)
  }

  /** What a file's menu offers. Whoever draws it among entries of his own runs the chosen one. */
  function menuOf(item: FileItem, isViewed = false): FileEntry[] {
    // The order here is the order in the menu, and the second value decides whether a row is
    // offered at all.
    const entries: [name: string, isOffered: boolean, run: (item: FileItem) => unknown][] = [
      ['在线浏览', mayBrowse(item), browse],
      ['重命名', !isReadonly() && !isViewed && mayRename(item), rename],
      ['显示原图', isViewed && !item.localUrl, showOriginal],
      [isViewed ? '保存图像' : '保存', !isLocked(item) && !!item.idCode, saveFile],
      ['识别图中二维码', item.fileType === DC.FileTypeStr_Image, readCode],
      [isLocked(item) ? '解锁' : '锁定', mayLock() && !!item.idCode && !isViewed, toggleLock],
      ['删除', !isReadonly(), askToRemove],
    ]
    const offered = entries.flatMap(([name, isOffered, run]) => (isOffered ? { name, run: () => run(item) } : []))
    // what takes the file away stands last
    const end = offered.at(-1)?.name === '删除' ? -1 : offered.length
    // Puts the caller's entries before the deletion: 保存, 删除 and an extra X become 保存, X, 删除.
    // Without a deletion `end` is the full length, the second slice is empty and X stands last.
    return [...offered.slice(0, end), ...entriesOf(item), ...offered.slice(end)].map(({ name, run }) => ({
      name,
      run: () => Promise.resolve(run()).catch(error => qnLogs.log('没有执行', error)),
    }))
  }
  /** What stands beside a chosen file. */
  const toolsOf = (item: FileItem): FileTool[] =>
    menuOf(item).flatMap(({ name, run }) => {
      const tool = TOOLS[name]
      return tool ? { ...tool, run } : []
    })
  async function showMenu(item: FileItem, isViewed = false) {
    const entries = menuOf(item, isViewed)
    if (!entries.length) return
    // The answer is used as an index into the entries, and one that matches none runs nothing.
    await entries[await actionSheet({ items: entries.map(({ name }) => name), color: '#008AFF' })]?.run()
  }

  return { open, menuOf, toolsOf, showMenu, askToRemove }
}
