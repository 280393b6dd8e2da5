import { expect, test } from 'vitest'
import { answerOf } from './answers'
import './features'

const records = import.meta.glob<Record<string, unknown>>(['../src/model/*.ts', '!**/*.test.ts'], { eager: true })
const texts = import.meta.glob<string>(['../src/model/*.ts', '!**/*.test.ts'], {
  eager: true,
  query: '?raw',
  import: 'default',
})

test('whatever the app calls has an answer', () => {
  const codes = Object.entries(texts).flatMap(([file, text]) =>
    [...text.matchAll(/^export const (\w+) = (?:bff|query|func)\b/gm)].map(([, name]) => [name, records[file]![name!]]),
  )
  expect(codes.length).toBeGreaterThan(100)
  expect(codes.filter(([, code]) => !answerOf(String(code)))).toEqual([])
})
