import { CHANGED } from '@/model/based'
import { Failure, isRefusal } from './failure'

/** What a colleague has made of the words meanwhile, when that is why they weren't saved. The user has then been told. */
export const rewrittenTo = (error: unknown) =>
  error instanceof Failure && error.code === CHANGED ? error.now : undefined

/**
 * What nobody answered may have been done all the same. So it is sent again, as it was, before anything newer. The result
 * comes with what was sent: after an older one the caller sends his own.
 */
export function unheardFirst<Sent>() {
  let unheard: { sent: Sent } | undefined
  return async function <Result>(next: Sent, send: (sent: Sent) => Promise<Result>) {
    const { sent } = (unheard ??= { sent: next })
    try {
      const result = await send(sent)
      unheard = undefined
      return { sent, result }
    } catch (error) {
      if (isRefusal(error)) unheard = undefined
      throw error
    }
  }
}

/** Nobody reads so quickly what he is told: a field that is left as its page closes saves twice by one tap. */
const READING_MS = 1000

/**
 * Saves words that are too short to join two versions of them. Whoever was told that a colleague has rewritten them may
 * keep his own all the same, but not over a third one's. Words to which no answer came are settled first, or their writer
 * would be told of them as if they were a colleague's.
 */
export function rewriting() {
  let told: string | undefined
  let refused: { words: string; error: unknown; at: number } | undefined
  const inOrder = unheardFirst<{ words: string; known: string }>()
  return async function save<Result>(
    words: string,
    known: string,
    send: (words: string, known: string) => Promise<Result>,
  ): Promise<Result> {
    if (refused?.words === words && Date.now() - refused.at < READING_MS) throw refused.error
    try {
      const { sent, result } = await inOrder({ words, known: told ?? known }, next => send(next.words, next.known))
      told = sent.words === words ? undefined : sent.words
      return sent.words === words ? result : await save(words, known, send)
    } catch (error) {
      const now = rewrittenTo(error)
      if (now !== undefined) [told, refused] = [now, { words, error, at: Date.now() }]
      throw error
    }
  }
}

/** The same for a record whose fields are saved together. */
export function rewritingFields<Fields extends object>() {
  const inWords = rewriting()
  return <Result>(
    fields: Fields,
    known: Partial<Fields>,
    send: (fields: Fields, known: Partial<Fields>) => Promise<Result>,
  ) =>
    inWords(JSON.stringify(fields), JSON.stringify(known), (words, told) =>
      send(JSON.parse(words) as Fields, { ...known, ...(JSON.parse(told) as Partial<Fields>) }),
    )
}
