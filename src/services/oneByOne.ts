/** Runs works one after the other, in the order in which they came. One that fails doesn't stop the next. */
export function oneByOne() {
  let last: Promise<unknown> = Promise.resolve()
  return <Result>(work: () => Promise<Result>): Promise<Result> => {
    const run = last.then(work)
    last = run.catch(() => undefined)
    return run
  }
}
