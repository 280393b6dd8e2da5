import { expect, test } from 'vitest'
import { sizeText, usedShare } from './sizes'

test.each([
  [1023, '1023B'],
  [1024, '1K'],
  [1536, '2K'],
  [1024 ** 3, '1G'],
  [-2 * 1024 ** 3, '-2G'],
  [2000 * 1024 ** 4, '2000T'],
])('%d bytes are %s', (bytes, text) => expect(sizeText(bytes)).toBe(text))

test.each([
  [{ total: 100, rest: -10 }, '已用完'],
  [{ total: 0, rest: 0 }, '未分配空间'],
  [{ total: 200, rest: 50 }, '75%'],
])('of %o %s are used', (space, text) => expect(usedShare(space)).toBe(text))
