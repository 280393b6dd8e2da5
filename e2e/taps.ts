import type { BrowserContext, Page } from 'playwright-core'

/** A little longer than the app drops what follows a tap in the same place, since that is taken for a double tap. */
const TWICE_MS = 900

/** Each page counts the time itself, and its timers end in their order: so the app is ready by then, however busy it is. */
export const watchTaps = (context: BrowserContext) =>
  context.addInitScript(pause => {
    let end: ReturnType<typeof setTimeout> | undefined
    const note = () => {
      clearTimeout(end)
      end = setTimeout(() => Object.assign(window, { justTapped: false }), pause)
      Object.assign(window, { justTapped: true })
    }
    addEventListener('click', note, true)
  }, TWICE_MS)

/** Waits until a tap where the last one was is heard. */
export const pauseBetweenTaps = (phone: Page) =>
  phone
    .waitForFunction(() => !(window as { justTapped?: boolean }).justTapped, undefined, { timeout: 3000 })
    .catch(() => undefined)
