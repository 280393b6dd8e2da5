// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { $securityUtils } from './security'

test.each([
  ['<b onclick="x()">粗</b><script>x()</script>', '<b>粗</b>'],
  ['<b>粗</b><style>body { display: none }</style>', '<b>粗</b>'],
  ['<form action="https://a.example">密码 <input type="password"></form>', '密码 '],
  ['java\nscript:alert(1)', ''],
  ['https://a.example/?a=1&b=2', 'https://a.example/?a=1&b=2'],
  ['下午 3 点: 评审 A & B, 1 < 2', '下午 3 点: 评审 A & B, 1 < 2'],
  [undefined, ''],
])('sanitize(%j) is %j', (text, clean) => {
  expect($securityUtils.sanitize(text)).toBe(clean)
})

test('a search word loses what could end a text of a query', () => {
  expect($securityUtils.sanitizeSQL(`a'b"c;d\\e 预算`)).toBe('abcde 预算')
  expect($securityUtils.sanitizeSQL(null)).toBe('')
})
