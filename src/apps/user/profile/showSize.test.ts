import { expect, test } from 'vitest'
import { showSize } from './showSize'

test.each([
  [0, '0B'],
  [1023, '1023B'],
  [1024, '1KB'],
  [1536, '1.5KB'],
  [2047, '1.99KB'],
  [1048575, '1023.99KB'],
  [1048576, '1MB'],
  [1073741824, '1GB'],
  [1024 ** 4, '1024GB'],
])('%i bytes are shown as %s', (bytes, text) => expect(showSize(bytes)).toBe(text))
