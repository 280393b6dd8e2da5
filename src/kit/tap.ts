import { modal } from './voices'

/** Most browsers open pickers and windows for a few seconds after the user's last tap. */
const LASTS = 4000

let last = -Infinity
const remember = () => (last = performance.now())
for (const name of ['pointerup', 'keydown']) globalThis.addEventListener?.(name, remember, { capture: true })

const allow = (event: Event) => event.preventDefault()

/** With the cursor in a text and nothing selected there it also depends on a listener that has something to copy. */
function mayCopy() {
  addEventListener('beforecopy', allow, { capture: true })
  const isAllowed = document.queryCommandEnabled('copy')
  removeEventListener('beforecopy', allow, { capture: true })
  return isAllowed
}

/**
 * Whether the last tap still counts. On iPhones it does only while it is handled, whatever they say of it: as soon as
 * something had to be asked for or loaded in between, they open no picker and copy nothing. What they would copy, they know.
 */
function isTapFresh(): boolean {
  const { vendor = '', userActivation } = globalThis.navigator ?? {}
  if (vendor.startsWith('Apple') && 'queryCommandEnabled' in document) return mayCopy()
  return userActivation?.isActive ?? performance.now() - last < LASTS
}

/**
 * Comes before whatever a browser does for a tap alone. Who waited too long, or read the system's question for a while, is
 * asked to tap once more, since nothing would happen without a word. Rejects without a reason when he doesn't want to.
 */
export async function needTap(content: string, confirmText: string): Promise<void> {
  if (!isTapFresh() && !(await modal({ content, confirmText })).confirm) return Promise.reject()
}
