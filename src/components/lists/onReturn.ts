import { onShow } from '@/kit/pages'
import { silently } from '@/services/gateway'

/**
 * Each time the page comes to the front again, but not within `rest` milliseconds after it opened or last ran. Nobody has
 * asked for it, and whoever has just done something elsewhere would take a failure for his own.
 */
export function onReturn(run: () => unknown, rest: number) {
  let last = 0
  onShow(() => {
    const isFirst = !last
    // a clock may be set back meanwhile
    if (Math.abs(Date.now() - last) < rest) return
    last = Date.now()
    if (!isFirst) silently(run)
  })
}
