// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { drawnHtml } from './drawnHtml'

test.each([
  ['blank lines', '<p>a</p><p></p><p>b</p>', '<p>a</p><p><br></p><p>b</p>'],
  ['spaces that were typed', '<p>a&nbsp;b&nbsp;&nbsp;c &amp;nbsp;</p>', '<p>a b  c &amp;nbsp;</p>'],
  [
    'indented lines, which stay indented when they are edited again',
    '<p class="ql-indent-2" style="text-align: center;">a</p>',
    '<p class="ql-indent-2" style="text-align: center; padding-left: 6em;">a</p>',
  ],
  [
    'steps without words',
    '<ul><li><ul><li>a<ul><li>b</li></ul></li></ul></li></ul>',
    '<ul><li style="list-style: none;"><ul><li>a<ul><li>b</li></ul></li></ul></li></ul>',
  ],
  ['scripts', '<p>a<img src="x" onerror="alert(1)"></p>', '<p>a<img src="x"></p>'],
])('%s look the same outside the editor', (_, html, expected) => {
  expect(drawnHtml(html)).toBe(expected)
})
