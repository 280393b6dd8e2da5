import { expect, test } from 'vitest'
import { maxLengthOf } from './popEditor'

test.each([
  [undefined, 140],
  ['20', 20],
  [2000, 2000],
  ['-1', undefined],
  ['0', 140],
  ['-5', 140],
  ['abc', 140],
])('an opener that asks for %j characters gets %j', (wanted, length) => expect(maxLengthOf(wanted)).toBe(length))
