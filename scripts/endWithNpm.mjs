/**
 * When npm itself is ended, the shell between it and its script dies without a word, and the script would keep its port
 * for ever. So the script looks whether its parent is still the same.
 */
export function endWithNpm(stop) {
  if (!process.env.npm_lifecycle_event) return
  const parent = process.ppid
  const watch = setInterval(() => {
    if (process.ppid === parent) return
    clearInterval(watch)
    stop()
  }, 500)
  watch.unref()
}
