import { expect, test } from 'vitest'
import { movedIndex, newIndex } from './contentOrder'

const links = (...indices: number[]) => indices.map(index => ({ index }))

test.each([
  [[10, 20], 1, 0, 0],
  [[10, 20], 0, 1, 30],
  [[1, 2, 3], 0, 1, 2.5],
  [[1, 2, 3], 2, 1, 1.5],
])('of %j the one at %i moves to %i with %d', (indices, from, to, index) =>
  expect(movedIndex(links(...indices), from, to)).toBe(index),
)

test.each([
  ['between kinds', [1, 2, 0], 2, 25],
  ['after the kinds up to its own', [1, 3, 0], 3, 25],
  ['before what has no place', [0, 0, 0], 1, 0],
  ['at the end', [1, 2, 3], 5, 40],
])('a new content stands %s', (_, positions, position, index) => {
  const placed = links(10, 20, 30).map((link, n) => ({ ...link, position: positions[n]! }))
  expect(newIndex(placed, position, link => link.position)).toBe(index)
  expect(newIndex([], position, () => 0)).toBe(1)
})
