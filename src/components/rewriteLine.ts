import type { PageHandle } from '@/kit/pages'
import { rewriting } from '@/services/rewriting'
import { askLine, type Line } from './askLine'
import { writeNote } from './writeNote'

type Save = (text: string, known: string) => Promise<unknown>

/** Lets the user rewrite a line until it is saved or given up. Rejects when he gives up. */
export function rewriteLine(line: Line & { value: string }, save: Save, sender?: PageHandle | null): Promise<string> {
  const inWords = rewriting()
  return writeNote(line.value, {
    ask: async value => (await askLine({ ...line, value }, sender)).trim(),
    save: async text => text !== line.value && inWords(text, line.value, save),
  })
}
