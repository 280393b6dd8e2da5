import { randomId } from './randomId'

/** What a tap on a notice does, by its id; the page that showed it hears of the tap. */
const taps = new Map<string, () => void>()
let worker: Promise<ServiceWorkerRegistration> | undefined

async function startWorker() {
  await navigator.serviceWorker.register('notices.js')
  navigator.serviceWorker.addEventListener('message', ({ data }) => {
    taps.get(data.notice)?.()
    taps.delete(data.notice)
  })
  return navigator.serviceWorker.ready
}

/** Chrome on Android shows notices of service workers alone, and throws for any other. */
async function showByWorker(title: string, body: string, tapped: () => void) {
  const registration = await (worker ??= startWorker().catch(error => {
    worker = undefined
    throw error
  }))
  const notice = randomId()
  taps.set(notice, tapped)
  await registration.showNotification(title, { body, data: { notice } })
}

/** A browser's notification. Rejects when it can't be shown. */
export async function showNotice(title: string, body: string, tapped = () => {}) {
  let notification: Notification
  try {
    notification = new Notification(title, { body })
  } catch {
    return showByWorker(title, body, tapped)
  }
  notification.onclick = () => {
    window.focus()
    notification.close()
    tapped()
  }
}
