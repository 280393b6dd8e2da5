/*
 * Writes lists as short texts and checks that merging two people's edits of one list loses
 * neither's.
 */
import { expect, test } from 'vitest'
import { mergedList } from './based'

/** "a1 b1": the items a and b in their first state. */
const list = (text: string) => text.split(' ').flatMap(([idCode, state]) => (idCode ? { idCode, state } : []))

// Columns after the title: before, mine, now, merged. In the second row c1 goes because mine left
// it unchanged and now lacks it; a1 was in before, so it isn't added again.
test.each([
  ['what both added', 'a1', 'a1 b1', 'a1 c1', 'a1 b1 c1'],
  ['what either took out', 'a1 b1 c1', 'b1 c1', 'a1 b1', 'b1'],
  ['what either changed', 'a1 b1', 'a2 b1', 'a1 b2', 'a2 b2'],
  ['my order', 'a1 b1', 'b1 a1', 'a1 b1 c1', 'b1 a1 c1'],
])('a list of several people keeps %s', (_, before, mine, now, merged) =>
  expect(mergedList(list(before), list(mine), list(now))).toEqual(list(merged)),
)
