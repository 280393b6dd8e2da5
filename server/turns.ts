import { refuse } from './answers'
import type { Db } from './db'

/**
 * The few threads that reckon with pictures and passwords read everybody's files too. So such work takes turns, and who
 * would have to wait too long is told.
 */
export function takingTurns(atOnce: number, mostWaiting = Infinity) {
  const waiting: (() => void)[] = []
  let running = 0
  return async function inTurn<Result>(work: () => Promise<Result>): Promise<Result> {
    if (running < atOnce) running++
    else {
      if (waiting.length >= mostWaiting) refuse('服务器繁忙，请稍后再试', 'busy')
      // whoever ends hands his turn on
      await new Promise<void>(begin => waiting.push(begin))
    }
    try {
      return await work()
    } finally {
      const next = waiting.shift()
      if (next) next()
      else running--
    }
  }
}

const LONGEST_MS = 15

/** For an answer that reads much: between its parts it lets others have theirs. */
export function breaks() {
  let since = performance.now()
  return async () => {
    if (performance.now() - since < LONGEST_MS) return
    await new Promise(next => setImmediate(next))
    since = performance.now()
  }
}

/** Goes through work that could rest on its way. */
export function atOnce<Result>(steps: Generator<void, Result>): Result {
  for (;;) {
    const step = steps.next()
    if (step.done) return step.value
  }
}

/** Goes through it with rests, in which others have their answers. */
export async function resting<Result>(steps: Generator<void, Result>): Promise<Result> {
  const pause = breaks()
  for (;;) {
    const step = steps.next()
    if (step.done) return step.value
    await pause()
  }
}

/** The same for what writes: what is written until a rest is sure by then. */
export async function inParts<Result>(db: Db, steps: Generator<void, Result>): Promise<Result> {
  function part() {
    for (const since = performance.now(); ;) {
      const step = steps.next()
      if (step.done || performance.now() - since > LONGEST_MS) return step
    }
  }
  for (;;) {
    const step = db.transaction(part)
    if (step.done) return step.value
    await new Promise(next => setImmediate(next))
    // nobody waits for it any more
    if (!db.isOpen) await new Promise(() => {})
  }
}
