import { expect, test } from 'vitest'
import { createPage } from './entry'
import { frame, stack } from './stack'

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
