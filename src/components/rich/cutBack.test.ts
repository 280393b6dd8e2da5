// @vitest-environment jsdom
import { Delta } from 'quill'
import { expect, test } from 'vitest'
import { cutBack } from './cutBack'

const bold = { bold: true }
const old = () => new Delta().insert('说明').insert('重点', bold).insert('。\n')

test.each([
  [
    'pasted into a bold word',
    7,
    new Delta().insert('说明').insert('重').insert('一二三四', { italic: true }).insert('点', bold).insert('。\n'),
    [
      { insert: '说明' },
      { insert: '重', attributes: bold },
      { insert: '一二', attributes: { italic: true } },
      { insert: '点', attributes: bold },
      { insert: '。\n' },
    ],
  ],
  ['no room at all', 5, new Delta().insert('说明').insert('重点', bold).insert('。呀\n'), old().ops],
  [
    'longer than allowed from the start',
    3,
    new Delta().insert('说说明').insert('重点', bold).insert('。\n'),
    old().ops,
  ],
  ['half of a character', 6, new Delta().insert('说明').insert('重点', bold).insert('。😀\n'), old().ops],
  ['a part of a family', 10, new Delta().insert('说明').insert('重点', bold).insert('。👨‍👩‍👧\n'), old().ops],
])('what is too long is cut back: %s', (_, maxLength, now, expected) => {
  expect(cutBack(old(), now, maxLength).ops).toEqual(expected)
})
