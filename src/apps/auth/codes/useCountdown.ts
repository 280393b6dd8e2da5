import { ref } from 'vue'
import { onUnload } from '@/kit/pages'

/** Counts seconds down to 0, unless the page is left or `stop` is called before. */
export function useCountdown(first = 0, done: () => unknown = () => {}) {
  const left = ref(first)
  let timer: ReturnType<typeof setInterval> | undefined

  /** False when it didn't run. */
  function stop() {
    const ran = timer !== undefined
    clearInterval(timer)
    timer = undefined
    return ran
  }

  function start(seconds: number) {
    stop()
    left.value = seconds
    timer = setInterval(() => {
      if (--left.value > 0) return
      done()
      stop()
    }, 1000)
  }

  onUnload(stop)
  return { left, start, stop }
}
