import { CHANGED } from '@/model/based'
import { refuse } from './answers'

/**
 * What becomes of words that are too short to join two versions of them: whoever comes second is told, and may keep his own
 * by saying that he knows the other's. What is chosen by its id has a name for him.
 */
export function rewritten(stored = '', wanted: string, known?: string, name = stored): string {
  if (known === undefined || known === stored) return wanted
  if (wanted === known || wanted === stored) return stored
  return refuse(`已被他人改为“${name}”`, CHANGED, stored)
}
