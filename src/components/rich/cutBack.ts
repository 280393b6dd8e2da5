import type { Delta } from 'quill'
import { beginningOf } from '@/model/signs'

/** One character for each place of a document; a picture takes one as well. */
const placesOf = ({ ops }: Delta) => ops.map(({ insert }) => (typeof insert === 'string' ? insert : '\uFFFC')).join('')

/**
 * The document of before with as much of what was just put in as there is room for. What was typed keeps the formats it
 * came with, and everything else those it had.
 */
export function cutBack(before: Delta, after: Delta, maxLength: number): Delta {
  const [old, now] = [placesOf(before), placesOf(after)]
  // the last line break isn't the user's
  const room = Math.max(0, maxLength - (old.length - 1))
  let same = 0
  while (same < old.length - 1 && old[same] === now[same]) same++
  // half of a sign could never be sent
  const start = beginningOf(old, same).length
  const taken = beginningOf(now.slice(start), room).length
  return before
    .slice(0, start)
    .concat(after.slice(start, start + taken))
    .concat(before.slice(start))
}
