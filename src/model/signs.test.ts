import { expect, test } from 'vitest'
import { beginningOf } from './signs'

test.each([
  ['预算', 4, '预算'],
  ['预算与计划', 4, '预算与计'],
  ['预算𠮷利', 3, '预算'],
  ['一家👨‍👩‍👧人', 6, '一家'],
  ['一家👨‍👩‍👧人', 10, '一家👨‍👩‍👧'],
])('%s within %i codes is %s', (text, most, beginning) => expect(beginningOf(text, most)).toBe(beginning))
