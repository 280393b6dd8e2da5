// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { countOn } from './markup'

test('the lists of a page go on where those of the page before ended', () => {
  const line = (level: number) => `<p class="docx docx-num-1-${level}"></p>`
  document.body.innerHTML = [[0, 0, 1, 1], [0, 1], [1]]
    .map(levels => `<section><article>${levels.map(line).join('')}</article></section>`)
    .join('')
  countOn(document.querySelectorAll('section'), ':host { counter-reset: docx-num-1-0 0 docx-num-1-1 0 }')
  expect([...document.querySelectorAll('article')].map(({ style }) => style.counterReset)).toEqual([
    'docx-num-1-0 0 docx-num-1-1 0',
    'docx-num-1-0 2 docx-num-1-1 2',
    'docx-num-1-0 3 docx-num-1-1 1',
  ])
})
