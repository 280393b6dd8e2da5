import { expect, test } from 'vitest'
import { columnsFor, dayByKey, timeOf, turned, wheelsOf } from './datetime'

test.each([
  { time: -1, shown: '全天 00分', chosen: -1 },
  { time: 0, shown: '00时 00分', chosen: 0 },
  { time: 545, shown: '09时 05分', chosen: 545 },
  { time: 547, shown: '09时 05分', chosen: 545 },
  { time: 1439, shown: '23时 55分', chosen: 1435 },
])('$time is shown as $shown', ({ time, shown, chosen }) => {
  const wheels = wheelsOf(time)
  expect(wheels.map((place, wheel) => columnsFor(false)[wheel]![place]!.text).join(' ')).toBe(shown)
  expect(timeOf(wheels)).toBe(chosen)
})

test('all day drops the minutes', () => expect(timeOf([0, 7])).toBe(-1))

test.each([
  ['one step', [10, 1], 1, 1, [10, 2]],
  ['not past the end', [10, 11], 1, 3, [10, 11]],
  ['not before 00时 where a time is needed', [2, 0], 0, -5, [1, 0]],
])('a wheel turns %s', (_what, wheels, wheel, steps, then) => {
  expect(turned(wheels as [number, number], columnsFor(true), wheel, steps)).toEqual(then)
})

test('arrow keys lead over the end of a month', () => {
  expect(['ArrowRight', 'ArrowUp', 'PageDown', 'a'].map(key => dayByKey('2027-01-31', key))).toEqual([
    '2027-02-01',
    '2027-01-24',
    '2027-02-28',
    undefined,
  ])
})
