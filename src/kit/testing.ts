import { onTestFinished } from 'vitest'
import { network } from './http'
import { voices, type ModalAnswer } from './voices'

/**
 * The one door through which a test replaces a device by its fake, until the test ends:
 * `fakeDevice(clipboard, { read: async () => '…' })`. Only what the fake names is replaced.
 */
export function fakeDevice<T extends object>(device: T, fake: Partial<T>) {
  const real = Object.fromEntries(Object.keys(fake).map(key => [key, device[key as keyof T]]))
  Object.assign(device, fake)
  onTestFinished(() => void Object.assign(device, real))
}

/** Sends every request of the test to a server in the same process: `answerRequests((url, call) => app.request(url, call))`. */
export const answerRequests = (answer: (url: string, call: RequestInit) => Response | Promise<Response>) =>
  fakeDevice(network, { fetch: async (url, call) => answer(url, call), pauses: [] })

/** Hears what the app says instead of showing it, and answers its questions. */
export function hearVoices(answers: { modal?: ModalAnswer; sheet?: number } = {}) {
  const heard = { toasts: [] as string[], questions: [] as string[], isLoading: false }
  fakeDevice(voices, {
    toast: text => void heard.toasts.push(text),
    showLoading: () => void (heard.isLoading = true),
    hideLoading: () => void (heard.isLoading = false),
    modal: async ({ content = '' }) => {
      heard.questions.push(content)
      return answers.modal ?? { confirm: true }
    },
    actionSheet: async ({ items }) => {
      heard.questions.push(items.join(' '))
      return answers.sheet ?? -1
    },
  })
  return heard
}

/** Long enough for a user to read what he is told. */
export function letRead() {
  const { now } = Date
  Date.now = () => now() + 1000
}
