import { expect, test } from 'vitest'
import { plainJson } from './plainJson'

test.each([
  [
    'names in a list',
    Array.from({ length: 3 }, () => ({ idCode: 'morvane.Being@1', name: '周敏 📥', more: 'é\n"\\' })),
  ],
  ['a long Chinese text', '材料已经到了，明天可以进场。'],
])('%s are read as they were written', (_what, record) => expect(JSON.parse(String(plainJson(record)))).toEqual(record))

test('a phone gets a list in plain ASCII', () =>
  expect(String(plainJson({ idCode: 'morvane.Being@1', name: '周敏' }))).toBe(
    String.raw`{"idCode":"morvane.Being@1","name":"\u5468\u654f"}`,
  ))
