// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { splitMarks } from './codeBlocks'
import { drawMarkdown, type DrawOptions } from './markdown'

async function draw(text: string, options?: DrawOptions) {
  const body = document.createElement('div')
  body.innerHTML = await drawMarkdown(text, options)
  return body
}

test('a program may format with tags, and do nothing else with them', async () => {
  const body = await draw('一<br>二 <b onclick="x()">粗</b> <img src=x onerror=x()> <style>*{}</style>', { html: true })
  expect(body.querySelector('br')).toBeTruthy()
  expect(body.querySelector('b')?.attributes).toHaveLength(0)
  expect(body.querySelector('img, style')).toBeNull()
  expect((await draw('<b>粗</b>')).textContent).toContain('<b>粗</b>')
})

test.each([
  ['behind the last word', '你好', 'P'],
  ['behind the last entry', '- 一\n- 二', 'LI'],
  ['below a block that is still open', '看\n```js\nlet a', 'DIV'],
  ['below a block that has just closed', '```js\nlet a\n```', 'DIV'],
])('more to come is marked %s', async (_where, text, parent) => {
  const marks = (await draw(text, { cursor: true })).querySelectorAll('.cursor')
  expect([...marks].map(mark => mark.parentElement!.tagName)).toEqual([parent])
  expect(marks[0]!.closest('.code-panel')).toBeNull()
})

test('code is numbered without its empty lines, and copied with them', async () => {
  const code = 'const a = "<b>"\n\n  return a\n'
  const body = await draw(`\`\`\`js"><img>\n${code}\`\`\``)
  expect([...body.querySelectorAll('li')].map(line => line.textContent)).toEqual(['const a = "<b>"', '  return a'])
  expect(body.querySelector<HTMLElement>('.copy-btn')!.dataset.code).toBe(code)
  expect(body.querySelector('img')).toBeNull()
})

test('a mark over several lines is drawn on each of them', () => {
  expect(splitMarks('<span class="c">/* a\nb */</span> c\nd')).toEqual([
    '<span class="c">/* a</span>',
    '<span class="c">b */</span> c',
    'd',
  ])
})
