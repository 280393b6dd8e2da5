import { expect, test } from 'vitest'
import { moneyText } from './money'

test.each([
  [1234567.5, 2, '1,234,567.50'],
  [1234.6, 0, '1,235'],
  [-1234.5, 1, '-1,234.5'],
  [-123, 2, '-123.00'],
  [0.3 - (0.1 + 0.2), 2, '0.00'],
  [0.1234567, 7, '0.1234567'],
])('%d with %d decimal places is %s', (amount, precision, text) => {
  expect(moneyText(amount, precision)).toBe(text)
})
