import type { Delta } from 'quill'

/** One character for each place of a document; a picture takes one as well. */
const placesOf = ({ ops }: Delta) => ops.map(({ insert }) => (typeof insert === 'string' ? insert : '\uFFFC')).join('')

const isHalf = (character = '') => /[\uD800-\uDBFF]/.test(character)

/**
 * The document of before with as much of what was just put in as there is room for. What was typed keeps the formats it
 * came with, and everything else those it had.
 */
export function cutBack(before: Delta, after: Delta, maxLength: number): Delta {
  const [old, now] = [placesOf(before), placesOf(after)]
  // the last line break isn't the user's
  let room = Math.max(0, maxLength - (old.length - 1))
  let start = 0
  while (start < old.length - 1 && old[start] === now[start]) start++
  // half of a character could never be sent
  if (room && isHalf(now[start + room - 1])) room--
  return before
    .slice(0, start)
    .concat(after.slice(start, start + room))
    .concat(before.slice(start))
}
