import './older'
import { needed } from './late'

/** What a worker does for its page, by name. */
// eslint-disable-next-line @typescript-eslint/no-explicit-any
type Work = Record<string, (...given: any[]) => unknown>
interface Question {
  id: number
  name: string
  given: unknown[]
}
interface Answer {
  id: number
  result?: unknown
  error?: { name: string; message: string }
}
/** Says that the worker's file has come. */
const READY = 0

/** In the worker: does what its page asks for. */
export function serve(work: Work): void {
  self.onmessage = async ({ data: { id, name, given } }: MessageEvent<Question>) => {
    try {
      self.postMessage({ id, result: await work[name]!(...given) })
    } catch (error) {
      const { name, message } = error as Error
      self.postMessage({ id, error: { name, message } })
    }
  }
  self.postMessage({ id: READY })
}

/** On the page: starts a worker that serves `W`, to ask it. Rejects when its file didn't come. */
export async function openWorker<W extends Work>(make: () => Worker) {
  const worker = make()
  const waiting = new Map<number, (answer: Answer) => void>()
  let count = READY
  worker.onmessage = ({ data }: MessageEvent<Answer>) => {
    waiting.get(data.id)?.(data)
    waiting.delete(data.id)
  }
  // nobody would ever answer
  worker.onerror = ({ message }) => {
    for (const [id, hear] of waiting) hear({ id, error: { name: 'Error', message: message || 'no worker' } })
    waiting.clear()
  }
  const answerTo = (id: number) =>
    new Promise<unknown>((done, failed) =>
      waiting.set(id, ({ result, error }) =>
        error ? failed(Object.assign(new Error(error.message), { name: error.name })) : done(result),
      ),
    )
  await answerTo(READY)
  return {
    ask<Name extends keyof W & string>(name: Name, ...given: Parameters<W[Name]>) {
      const answer = answerTo(++count)
      worker.postMessage({ id: count, name, given } satisfies Question)
      return answer as Promise<Awaited<ReturnType<W[Name]>>>
    },
    end: () => worker.terminate(),
  }
}
/** The same for somebody who waits for what it does. */
export const startWorker = <W extends Work>(make: () => Worker) => needed(() => openWorker<W>(make))
