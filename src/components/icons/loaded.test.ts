import { expect, test } from 'vitest'
import { codeOf } from './loaded'

test.each([
  ['\ue6d7', 'e6d7'],
  ['e6d7', 'e6d7'],
  ['E6D7', 'e6d7'],
  ['', ''],
])('an icon arrives as %j and is found under %s', (icon, code) => expect(codeOf(icon)).toBe(code))
