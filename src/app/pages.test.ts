/*
 * Holds the page table against the view addresses in both directions, so a surplus row fails like
 * a missing one.
 */
import { expect, test } from 'vitest'
import { pages } from './pages'
import { views } from './views'

test('every page and dialog has its row, and every row its file', () => {
  // Cards are left out by folder or by name: `vote/cards/CrdVote` goes by its folder,
  // `user/dialogs/settings/CrdUnregister` by its `Crd` name.
  const files = Object.keys(views)
    .map(file => file.replace(/^\/src\/pages\/apps\/|\.vue$/g, ''))
    .filter(name => !/^[^/]+\/cards\/|\/Crd\w+$/.test(name))
  expect(Object.keys(pages).sort()).toEqual(files.sort())
})
