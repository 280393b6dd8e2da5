/*
 * Checks which typed texts typedNumber reads as numbers and which it refuses.
 */
import { expect, test } from 'vitest'
import { typedNumber } from './typedNumber'

// A comma needs three digits after it, so 1,5 is refused; 1234567890123 is refused for passing
// 1e12.
test.each([
  ['', 0],
  ['1,950.5', 1950.5],
  ['-12,000', -12000],
  ['.5', 0.5],
  [' 7. ', 7],
  [3, 3],
  ['1,5', undefined],
  ['12a', undefined],
  ['-.', undefined],
  ['1e5', undefined],
  ['1234567890123', undefined],
])('%j is read as %j', (typed, number) => expect(typedNumber(typed)).toBe(number))

test('digits and signs of a Chinese keyboard mean what they say', () => {
  expect(typedNumber('１，９５０。５')).toBe(1950.5)
})
