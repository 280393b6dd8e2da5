import type { BrowserContext, Page } from 'playwright-core'

/** Whoever reaches for one of these may leave the phone other than it was. */
const ofPage = ['addInitScript', 'clock', 'emulateMedia', 'exposeBinding', 'exposeFunction', 'route', 'setViewportSize']
const ofContext = ['addInitScript', 'grantPermissions', 'newCDPSession', 'route', 'setOffline']

/** Phones that no road has changed, with the kind that they are of. */
const unchanged = new Map<Page, string>()
/** Those of them that nobody uses now. */
const kept: Page[] = []

/** Lets a new phone serve further roads that want one of its kind, until one changes it. */
export function mayServeAgain(phone: Page, kind: string): Page {
  unchanged.set(phone, kind)
  const watch = (owner: Page | BrowserContext, names: string[]) => {
    for (const name of names) {
      const own: unknown = Reflect.get(owner, name)
      const get = () => {
        unchanged.delete(phone)
        return own
      }
      Object.defineProperty(owner, name, { get })
    }
  }
  watch(phone, ofPage)
  watch(phone.context(), ofContext)
  return phone
}

export const isKept = (phone: Page) => kept.includes(phone)

/** A phone as good as new, which has the app's files and their code already: that is more than half of a start. */
export function takeKept(kind: string): Page | undefined {
  const place = kept.findIndex(phone => unchanged.get(phone) === kind)
  return place < 0 ? undefined : kept.splice(place, 1)[0]
}

export function forgetKept() {
  kept.length = 0
  unchanged.clear()
}

/** Empties a phone for the next road. Says no to one that a road changed or that can't be emptied. */
export async function keep(phone: Page, emptyPage: string): Promise<boolean> {
  const kind = unchanged.get(phone)
  if (kind === undefined || phone.isClosed()) return false
  const context = phone.context()
  if (context.pages().length > 1) return false
  for (const event of ['console', 'dialog', 'request', 'response']) phone.removeAllListeners(event)
  await phone.goto(emptyPage)
  const session = await context.newCDPSession(phone)
  await session.send('Storage.clearDataForOrigin', { origin: new URL(emptyPage).origin, storageTypes: 'all' })
  await session.send('Page.resetNavigationHistory')
  await session.detach()
  const isEmpty = await phone.evaluate(async () => {
    sessionStorage.clear()
    const files = await (await navigator.storage.getDirectory()).keys().next()
    return !localStorage.length && !(await indexedDB.databases()).length && !!files.done
  })
  if (!isEmpty) return false
  unchanged.set(phone, kind)
  kept.push(phone)
  return true
}
