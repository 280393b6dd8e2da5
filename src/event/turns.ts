/** Runs at most so many works at once. The others wait in their order, and those that nobody wants by then are left out. */
export function inTurns(most: number) {
  let running = 0
  const waiting: (() => void)[] = []

  return async function run<Result>(work: () => Promise<Result>, isWanted: () => boolean): Promise<Result | undefined> {
    if (running < most) running++
    else await new Promise<void>(go => waiting.push(go))
    try {
      return isWanted() ? await work() : undefined
    } finally {
      const next = waiting.shift()
      if (next) next()
      else running--
    }
  }
}
