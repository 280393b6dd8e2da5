import { expect, test } from 'vitest'
import { getShowValue } from './shownValue'

const inputOptions = ['A', 'B', 'C'].map((label, index) => ({ label, value: index + 1 }))

test.each([
  ['text', 0, ''],
  ['text', '0', '0'],
  ['checkbox', [3, 1], 'A, C'],
  ['checkbox', 2, ''],
  ['select', '2', 'B'],
  ['select', [2], 'B'],
  ['select', ['gone'], 'gone'],
  ['select', [1, 2], '1, 2'],
])('a %s holding %j shows "%s"', (type, value, shown) => {
  expect(getShowValue({ idCode: '', name: '', key: '', type, option: { inputOptions } }, value)).toBe(shown)
})
