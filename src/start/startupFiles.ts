import { restart } from '@/kit/restart'
import { modal } from '@/kit/voices'

const ownFile = import.meta.url.split('/').at(-1)!

/** The server has another app by now, and with it the files of this one are gone. */
async function isReplaced() {
  const page = await fetch(document.baseURI, { cache: 'no-store' })
  return page.ok && !(await page.text()).includes(ownFile)
}

let isAsking = false

/** What hasn't been loaded so far can't be had any more. Something may be half written, so the user says when. */
async function offerRestart() {
  if (isAsking) return
  isAsking = true
  try {
    if (!(await isReplaced())) return
    const question = {
      title: '应用已更新',
      content: '重新打开后即可继续使用',
      confirmText: '重新打开',
      cancelText: '稍后',
    }
    // the question itself may be among what is gone
    const { confirm } = await modal(question).catch(() => ({ confirm: true }))
    if (confirm) restart()
  } finally {
    isAsking = false
  }
}

/** Without a network there is nothing to tell: whoever wanted the file says that it can't be had. */
export const followFiles = () => addEventListener('vite:preloadError', () => void offerRestart().catch(() => undefined))
