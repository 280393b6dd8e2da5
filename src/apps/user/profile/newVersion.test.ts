import { expect, test } from 'vitest'
import { isNewer } from './newVersion'

test.each([
  ['5.0.12', false],
  ['5.0.9', false],
  ['5.0.13', true],
  ['5.1', true],
  ['', false],
])('version %o is newer than 5.0.12: %o', (version, answer) => {
  expect(isNewer(version, '5.0.12')).toBe(answer)
})
