import { expect, test } from 'vitest'
import { edgeScroll, landingPlace, moveRow, rowShifts } from './dragRules'

const heights = [100, 100, 100, 100]

test.each([
  // from, landing until now, moved by, lands at
  [1, 1, 59, 1],
  [1, 1, 60, 2],
  [1, 2, 50, 2],
  [1, 2, 41, 2],
  [1, 2, 40, 1],
  [1, 1, -59, 1],
  [1, 1, -60, 0],
  [1, 0, -50, 0],
  [1, 0, -40, 1],
  [0, 0, 260, 3],
  [0, 3, 150, 2],
  [1, 3, -70, 0],
  [1, 1, 9999, 3],
  [1, 1, -9999, 0],
])('from %i, landing at %i, moved by %i: lands at %i', (from, landing, distance, expected) => {
  expect(landingPlace({ heights, from, landing }, distance)).toBe(expected)
})

test('a tall neighbour needs a longer way than a low one', () => {
  const lift = { heights: [50, 200, 50], from: 0, landing: 0 }
  expect([119, 120, 229, 230].map(distance => landingPlace(lift, distance))).toEqual([0, 1, 1, 2])
})

test('the rows between make room for the lifted one', () => {
  const lift = { heights: [10, 20, 30, 40], from: 1 }
  expect(rowShifts({ ...lift, landing: 3 })).toEqual([0, 0, -20, -20])
  expect(rowShifts({ ...lift, landing: 0 })).toEqual([20, 0, 0, 0])
  expect(rowShifts({ ...lift, landing: 1 })).toEqual([0, 0, 0, 0])
})

test('the list scrolls in its outer fifths', () => {
  expect([99, 100, 400, 401].map(middle => edgeScroll(middle, 500))).toEqual([-1, 0, 0, 1])
})

test('moving leaves the old rows as they are', () => {
  const rows = ['a', 'b', 'c']
  expect([moveRow(rows, 0, 2), moveRow(rows, 2, 0), rows]).toEqual([
    ['b', 'c', 'a'],
    ['c', 'a', 'b'],
    ['a', 'b', 'c'],
  ])
})
