// @vitest-environment jsdom
import { expect, test } from 'vitest'
import { createPage } from './entry'
import { registerPages } from './registry'
import { frame, navigateTo, stack, startPages } from './stack'

const open = () => createPage({ route: '/pages/apps/test/pages/FrmTest', close: async () => {} })

test('only the uppermost dialog in the frame of the page in front is shown, and the page again once they are closed', () => {
  const [below, page, dialog, over] = [open(), open(), open(), open()]
  stack.pages = [below, page]
  const shown = (...dialogs: (typeof page)[]) => {
    frame(page, dialogs)
    return [below, page, ...dialogs].map(entry => entry.shown)
  }
  expect(shown(dialog)).toEqual([false, false, true])
  expect(shown(dialog, over)).toEqual([false, false, false, true])
  expect(shown(dialog)).toEqual([false, false, true])
  expect(shown()).toEqual([false, true])
})

test('a field is left before its page, since it saves by that', async () => {
  registerPages({ 'test/pages/FrmTest': {} }, { 'test/pages/FrmTest': () => Promise.resolve({}) as never })
  startPages()
  const field = document.body.appendChild(document.createElement('input'))
  field.focus()
  void navigateTo('/pages/apps/test/pages/FrmTest')
  expect(document.activeElement).toBe(document.body)
  field.remove()
})
