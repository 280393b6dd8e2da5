import { rescueBy } from '@/kit/late'
import { restart } from '@/kit/restart'
import { modal } from '@/kit/voices'
import { Failure } from '@/services/failure'

const ownFile = import.meta.url.split('/').at(-1)!
const APP_FILE = /\/app-[\w-]+\.js/
const PATIENCE = 5000

/** What the server has by now: this app, a newer one, or no answer. */
export async function askServer(): Promise<'same' | 'newer' | undefined> {
  try {
    const page = await fetch(document.baseURI, { cache: 'no-store', signal: AbortSignal.timeout(PATIENCE) })
    const text = page.ok ? await page.text() : ''
    if (text.includes(ownFile)) return 'same'
    // a wifi's sign-in page answers for every server
    if (APP_FILE.test(text)) return 'newer'
  } catch {
    // whoever wanted the file says that it can't be had
  }
}

const UPDATED = { title: '应用已更新', content: '重新打开后即可继续使用' }
const LOST = { title: '部分内容没有加载成功', content: '网络已恢复，重新打开后即可使用' }

let isAsking = false

/** Something may be half written, so the user says when. */
async function offerRestart(why: typeof UPDATED) {
  if (isAsking) return
  isAsking = true
  try {
    const question = { ...why, confirmText: '重新打开', cancelText: '稍后' }
    // the question itself may be among what is gone
    const asked = modal(question).catch(() => ({ confirm: confirm(`${why.title}\n${why.content}`) }))
    if ((await asked).confirm) restart()
  } finally {
    isAsking = false
  }
}

/** iPhones take a file that couldn't be read ahead for lost, even after a fresh start, until it is asked for by itself. */
const fetchReadAhead = () =>
  Promise.all(
    Array.from(document.querySelectorAll<HTMLLinkElement>('link[rel=modulepreload]'), async ({ href }) =>
      (await fetch(href)).arrayBuffer(),
    ),
  )

/**
 * What hasn't been loaded so far can't be had any more once the server has another app. And Firefox and older Chromiums
 * keep a file that failed to come once as failed for as long as the page lives, however often it is asked for: so a second
 * try, made while the server answers, tells whether a further one makes sense.
 */
export const followFiles = () =>
  rescueBy(async (load, error) => {
    console.error(error)
    const server = await askServer()
    if (server === 'newer') void offerRestart(UPDATED)
    if (server === 'same')
      try {
        await fetchReadAhead()
        return await load()
      } catch {
        void offerRestart(LOST)
      }
    throw new Failure('请稍后再试')
  })
