/** The enter key sends a form again, also under a loading mark that keeps taps away, and codes are good for one try. */
export function oneAtATime<Args extends unknown[]>(work: (...args: Args) => Promise<unknown>) {
  let isRunning = false
  return async (...args: Args) => {
    if (isRunning) return
    isRunning = true
    try {
      await work(...args)
    } finally {
      isRunning = false
    }
  }
}
