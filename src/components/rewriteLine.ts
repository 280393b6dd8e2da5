import type { PageHandle } from '@/kit/pages'
import { Failure } from '@/services/failure'
import { rewriting } from '@/services/rewriting'
import { askLine, type Line } from './askLine'
import { writeNote } from './writeNote'

interface Rewritten extends Line {
  value: string
  /** what the user is told when he leaves nothing; that was never sent, so no answer to it is awaited */
  missing?: string
}
type Save = (text: string, known: string) => Promise<unknown>

/** Lets the user rewrite a line until it is saved or given up. Rejects when he gives up. */
export function rewriteLine(line: Rewritten, save: Save, sender?: PageHandle | null): Promise<string> {
  const inWords = rewriting()
  return writeNote(line.value, {
    ask: async value => (await askLine({ ...line, value }, sender)).trim(),
    async save(text) {
      if (!text && line.missing) throw new Failure(line.missing)
      if (text !== line.value) await inWords(text, line.value, save)
    },
  })
}
