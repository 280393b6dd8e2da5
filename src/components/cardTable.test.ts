import { expect, test } from 'vitest'
import { findCard } from './cardTable'

test.each([
  ['apps/durationevent/cards/CrdTagContent', '/pages/apps/durationevent/cards/CrdTagContent', true],
  ['apps/durationevent/cards/CtlRichContent', '/pages/apps/durationevent/cards/CtlPopRichContent', true],
  ['apps/durationevent/cards/CrdEventHeader_tag', '/pages/apps/durationevent/cards/CrdEventHeaderTag', false],
  [
    'apps/message/cards/CrdMessageCard_buttonsWithLinks',
    '/pages/apps/message/cards/CrdMessageCardButtonsWithLinks',
    true,
  ],
  ['apps/user/dialogs/settings/CrdUnregister', '/pages/apps/user/dialogs/settings/CrdUnregister', false],
])('the card at %s', (viewPath, file, showsContent) => {
  expect(findCard(viewPath)).toEqual({ file, showsContent })
})

test.each(['', 'durationevent/cards/CrdTagContent', 'apps/durationevent/cards/crdTagContent', 'toString'])(
  'no card at "%s"',
  viewPath => expect(findCard(viewPath)).toBeUndefined(),
)
