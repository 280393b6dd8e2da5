// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { readPasted } from './pastedHtml'

const picture = 'data:image/png;base64,iVBORw0KGgo='

test.each([
  ['a picture alone', `<img src="${picture}">`, '', [picture]],
  ['a picture among words', `<p>灯位<img src="${picture}">如图</p>`, '<p>灯位如图</p>', [picture]],
  ['a picture of the web', '<p>图<img src="https://a.cn/b.png"></p>', '<p>图<img src="https://a.cn/b.png"></p>', []],
  [
    'a table',
    '<b>清单</b><table><tr><th>物料</th><th>数量</th></tr><tr><td><p>射灯</p></td><td>12\n 套</td></tr></table>',
    '<b>清单</b><p>物料 | 数量</p><p>射灯 | 12 套</p>',
    [],
  ],
])('%s', (_what, pasted, html, pictures) => {
  expect(readPasted(pasted)).toMatchObject({ html, pictures })
})
