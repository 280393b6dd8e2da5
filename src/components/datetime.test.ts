import { expect, test } from 'vitest'
import { columnsFor, timeOf, wheelsOf } from './datetime'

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
