// @vitest-environment jsdom
import { expect, onTestFinished, test } from 'vitest'
import { createPage } from './entry'
import { registerPages } from './registry'
import { frame, navigateTo, pressBack, stack, startPages, topEntry } from './stack'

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

const begin = () => {
  registerPages({ 'test/pages/FrmTest': {} }, { 'test/pages/FrmTest': () => Promise.resolve({}) as never })
  startPages()
  const field = document.body.appendChild(document.createElement('input'))
  onTestFinished(() => field.remove())
  field.focus()
  return field
}

test('a field is left before its page, since it saves by that', () => {
  begin()
  void navigateTo('/pages/apps/test/pages/FrmTest')
  expect(document.activeElement).toBe(document.body)
})

test('the word that is still open is part of the text before a page is asked whether it may go', async () => {
  stack.pages = [open(), open()]
  const happened: string[] = []
  const field = begin()
  field.addEventListener('blur', () => happened.push('the word ends'))
  field.dispatchEvent(new CompositionEvent('compositionstart', { bubbles: true }))
  topEntry()!.backPress.add(() => !!happened.push('the page is asked'))
  await pressBack()
  expect(happened).toEqual(['the word ends', 'the page is asked'])
  expect(document.activeElement).toBe(field)
})
