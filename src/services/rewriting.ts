import { CHANGED } from '@/model/based'
import { Failure, isRefusal } from './failure'

/** What a colleague has made of the words meanwhile, when that is why they weren't saved. The user has then been told. */
export const rewrittenTo = (error: unknown) =>
  error instanceof Failure && error.code === CHANGED ? error.now : undefined

/**
 * Saves words that are too short to join two versions of them. Whoever was told that a colleague has rewritten them may
 * keep his own all the same, but not over a third one's. Words to which no answer came are settled first, or their writer
 * would be told of them as if they were a colleague's.
 */
export function rewriting() {
  let told: string | undefined
  let unheard: { words: string; known: string } | undefined
  return async function save<Result>(
    words: string,
    known: string,
    send: (words: string, known: string) => Promise<Result>,
  ): Promise<Result> {
    const first = unheard ?? { words, known: told ?? known }
    unheard = first
    try {
      const result = await send(first.words, first.known)
      unheard = undefined
      told = first.words === words ? undefined : first.words
      return first.words === words ? result : await save(words, known, send)
    } catch (error) {
      if (isRefusal(error)) unheard = undefined
      told = rewrittenTo(error) ?? told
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
