import { expect, test } from 'vitest'
import { firstItem, readRich, textIn } from './richText'

const whole = JSON.stringify([{ type: 'txt', delta: { ops: [{ insert: 'a\n' }] }, content: '<p>a</p>', text: 'a\n' }])

test.each([whole, '[]', '[未完', '[{"content":"<p>a</p>"}]', '一句话', ''])('%s stays as it came', text => {
  expect(textIn(text)).toBe(text)
})

test.each([
  [
    { content: 5, text: 'a' },
    { content: '', text: 'a' },
  ],
  [
    { content: '<p>a</p>', text: {} },
    { content: '<p>a</p>', text: '' },
  ],
  [
    { delta: { ops: [null] }, content: '<p>a</p>', text: 'a' },
    { delta: null, content: '<p>a</p>' },
  ],
])('of %j remains what can be read, also where it is stored already', (item, read) => {
  const stored = JSON.stringify([item])
  expect(readRich(stored)).toMatchObject(read)
  expect(firstItem(textIn(stored))).toMatchObject(read)
  expect(textIn(stored)).not.toBe(stored)
})
