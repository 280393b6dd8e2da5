import type { UploadState } from '@/components/attachments/fileItems'
import { onBackPress } from '@/kit/pages'
import { modal } from '@/kit/voices'
import { fileUploader } from '@/services/files/fileUploader'

/** Files on their way to an event. One that failed waits for somebody to see it, so whoever leaves is asked first. */
export function useUploads() {
  const states = new Map<string, UploadState>()
  const isOpen = (state: UploadState) => !!fileUploader.getUploadContent(state)

  async function mayLeave() {
    if (![...states.values()].some(isOpen)) return true
    const question = {
      title: '询问',
      content: '有附件正在上传，是否退出?',
      confirmText: '继续退出',
      cancelText: '返回',
    }
    return (await modal(question)).confirm
  }
  onBackPress(async ({ from }) => from === 'backbutton' && !(await mayLeave()))

  return (state: UploadState) => void (state.total ? states.set(state.idCode, state) : states.delete(state.idCode))
}
