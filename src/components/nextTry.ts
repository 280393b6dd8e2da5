import { onScopeDispose } from 'vue'

const LONGEST_PAUSE = 60_000
/** Ever longer, in milliseconds. */
export const FIRST_PAUSE = 2000
export const nextPause = (pause: number) => Math.min(pause * 2, LONGEST_PAUSE)

/**
 * Asks again by itself for what nobody was told of when it couldn't be had, ever more seldom. A line may lose calls while
 * the push connection stands, so nothing else would say that it is back.
 */
export function useNextTry(ask: () => unknown) {
  let pause = FIRST_PAUSE
  let next: ReturnType<typeof setTimeout> | undefined
  let isGone = false
  onScopeDispose(() => {
    isGone = true
    clearTimeout(next)
  }, true)
  return {
    later() {
      clearTimeout(next)
      if (isGone) return
      next = setTimeout(ask, pause)
      pause = nextPause(pause)
    },
    done() {
      clearTimeout(next)
      pause = FIRST_PAUSE
    },
  }
}
