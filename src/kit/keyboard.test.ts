// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { onKeyboardHeight } from './keyboard'

test('a keyboard is noticed again after it was closed in the field, and an enlarged page is none', () => {
  const viewport = Object.assign(new EventTarget(), { height: 844, scale: 1, offsetTop: 0 })
  vi.stubGlobal('visualViewport', viewport)
  /** On phones that make the whole window smaller. */
  function see(height: number, scale = 1) {
    Object.assign(window, { innerHeight: height })
    Object.assign(viewport, { height: height / scale, scale })
    viewport.dispatchEvent(new Event('resize'))
  }
  const field = document.body.appendChild(document.createElement('input'))
  const heights: number[] = []
  onKeyboardHeight(height => heights.push(height))
  // the field gets the focus only once the keyboard stands
  see(500)
  field.focus()
  see(844)
  see(500)
  see(844)
  see(844, 2.5)
  expect(heights).toEqual([344, 0])

  // an iPhone keeps its window, and moves the page up in it for a low field
  const seen = vi.fn()
  onKeyboardHeight(seen)
  Object.assign(viewport, { height: 500, scale: 1 }).dispatchEvent(new Event('resize'))
  Object.assign(viewport, { offsetTop: 120 }).dispatchEvent(new Event('scroll'))
  expect(seen.mock.calls).toEqual([
    [344, 344, 0],
    [344, 344, 120],
  ])
})
