import { expect, test } from 'vitest'
import { groupsOf, pointOf } from './popMenu'

test('actions stand in the order of their groups, and those without one in group "0"', () => {
  const groups = groupsOf([
    { name: 'c', group: '2' },
    { name: 'a' },
    { name: 'b', group: '1' },
    { name: 'd', group: '2' },
  ])
  expect(groups.map(({ id, children }) => id + children.map(({ name }) => name).join(''))).toEqual(['0a', '1b', '2cd'])
})

test.each([
  ['click', { clientX: 500, clientY: 40 }, { x: 500, y: 40 }],
  ['mousedown', { clientX: 500, clientY: 40 }, { x: 500, y: 40 }],
  ['longpress', { touches: [{ clientX: 7, clientY: 8 }] }, { x: 7, y: 8 }],
  ['longpress', { touches: [] }, undefined],
])('the menu of a %s', (type, event, point) => {
  expect(pointOf({ type, ...event } as unknown as Event)).toEqual(point)
})
