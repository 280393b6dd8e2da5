import { onShow } from '@/kit/pages'

/** Each time the page comes to the front again, but not within `rest` milliseconds after it opened or last ran. */
export function onReturn(run: () => unknown, rest: number) {
  let last = 0
  onShow(() => {
    const isFirst = !last
    if (Date.now() - last < rest) return
    last = Date.now()
    if (!isFirst) run()
  })
}
