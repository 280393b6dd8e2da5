import { expect, test } from 'vitest'
import { plainJson } from './plainJson'
import { atOnce } from './turns'

const written = (record: unknown) => String(atOnce(plainJson(record)))

test.each([
  [
    'names in a list',
    Array.from({ length: 3 }, () => ({ idCode: 'morvane.Being@1', name: '周敏 📥', more: 'é\n"\\' })),
  ],
  ['a long Chinese text', '材料已经到了，明天可以进场。'],
])('%s are read as they were written', (_what, record) => expect(JSON.parse(written(record))).toEqual(record))

test('a phone gets a list in plain ASCII', () =>
  expect(written({ idCode: 'morvane.Being@1', name: '周敏' })).toBe(
    String.raw`{"idCode":"morvane.Being@1","name":"\u5468\u654f"}`,
  ))

test('an answer with thousands of rows is written in parts, as JSON writes it', () => {
  const rows = Array.from({ length: 3000 }, (_, n) => ({
    n,
    title: `任务 ${n}`,
    more: { left: undefined, at: new Date(n) },
  }))
  const record = {
    left: undefined,
    result: [{ items: [...rows, undefined, null], contentLinks: [{ content: { items: rows } }] }],
  }
  const steps = plainJson(record)
  expect(steps.next().done).toBe(false)
  expect(JSON.parse(written(record))).toEqual(JSON.parse(JSON.stringify(record)))
})
