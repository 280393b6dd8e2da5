import { expect, test } from 'vitest'
import { pastedAmount, typedAmount } from './amountKeys'

const type = (keys: string[]) => keys.reduce(typedAmount, '')

test.each([
  ['120.505', '120.50'],
  ['1..5', '1.5'],
  ['.5', '0.5'],
  ['007', '7'],
  ['0.07', '0.07'],
  ['1234567890123', '123456789012'],
])('the keys %s give %s', (keys, text) => {
  expect(type([...keys])).toBe(text)
})

test('the last digit can be taken back', () => {
  expect(type(['1', '2', '.', 'delete', 'delete'])).toBe('1')
})

test.each([
  [' ¥1,950.50\n', '1950.50'],
  ['３８元', '38'],
  ['-12', undefined],
  ['0.125', undefined],
  ['1234567890123', undefined],
  ['合计 12', undefined],
])('%j pasted gives %s', (text, amount) => {
  expect(pastedAmount(text)).toBe(amount)
})
