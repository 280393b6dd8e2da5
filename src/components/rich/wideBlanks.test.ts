// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { formats, loadQuill } from './loadQuill'

test('paragraphs keep the indent that they begin with', async () => {
  const Editor = await loadQuill()
  const { clipboard } = new Editor(document.createElement('div'), { theme: 'default', formats })
  const { ops } = clipboard.convert({ html: '<p>\n　　第一段　<b>甲</b></p>\n<p>\u2003\u2003第二段</p>' })
  expect(ops.map(({ insert }) => insert).join('')).toBe('　　第一段　甲\n\u2003\u2003第二段')
})
