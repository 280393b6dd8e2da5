import { onScopeDispose } from 'vue'
import { hideLoading, showLoading } from '@/kit/voices'
import { FileService } from '@/services/files/fileService'

/** Sends a picture that a dialog cut out. Its mark lets no tap through, so it goes with the dialog, as the picture does. */
export function useSending() {
  const left = new AbortController()
  let isMarked = false
  function unmark() {
    if (isMarked) hideLoading()
    isMarked = false
  }
  onScopeDispose(() => {
    left.abort()
    unmark()
  })
  return {
    isLeft: () => left.signal.aborted,
    mark() {
      isMarked = true
      showLoading('', { mask: true })
    },
    unmark,
    async send(localUrl: string, name: string) {
      // what was cut out is a photo, whatever the picture was
      const filename = `${name.replace(/\.\w+$/, '')}.jpg`
      const { signal } = left
      return (await FileService.uploadToUrl({ localUrl, filename, keepOriginal: true, signal })).thumbnail ?? ''
    },
  }
}
