/** Does what can wait, without taking time from the page that is being drawn. */
export const whenIdle = (work: () => unknown) => void (globalThis.requestIdleCallback ?? setTimeout)(() => void work())

/** A page that isn't in sight has no frames. */
const LONGEST_FRAME_MS = 250

/** Settles once what was just changed can be seen. */
export const drawn = () =>
  new Promise<void>(resolve => {
    const late = setTimeout(resolve, LONGEST_FRAME_MS)
    globalThis.requestAnimationFrame?.(() => {
      clearTimeout(late)
      setTimeout(resolve)
    })
  })

/** More than a frame has time for. */
const LONG_MS = 20
const PATIENCE_MS = 5000

/** The same for what takes longer than a frame: it waits while somebody scrolls. */
export function whenStill(work: () => unknown, until = performance.now() + PATIENCE_MS) {
  if (!globalThis.requestIdleCallback) return void setTimeout(work)
  requestIdleCallback(deadline => {
    if (deadline.timeRemaining() > LONG_MS || performance.now() > until) work()
    else setTimeout(whenStill, LONG_MS, work, until)
  })
}
