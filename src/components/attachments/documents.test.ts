import { expect, test } from 'vitest'
import { textOf } from './documents'

test.each([
  ['today', [0xe4, 0xbd, 0xa0, 0x41], '你A'],
  ['older programs', [0xc4, 0xe3, 0x41], '你A'],
  ['spreadsheets', [0xff, 0xfe, 0x60, 0x4f, 0x41, 0], '你A'],
  ['nobody', [], ''],
])('a text as %s writes it is readable', (_who, bytes, text) => expect(textOf(new Uint8Array(bytes).buffer)).toBe(text))
