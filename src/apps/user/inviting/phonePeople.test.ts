/*
 * Checks which of a person's numbers becomes his phone, whatever its spelling, and how a long list
 * is cut.
 */
import { expect, test } from 'vitest'
import { slices, toPeople } from './phonePeople'

test.each([
  [['010-6000 0000', '+86 139 0000 0011'], '13900000011'],
  [['13900000011', '13900000012'], '13900000011'],
  [['139-0000-0011'], '13900000011'],
  [['86 13900000011'], '13900000011'],
  [['0086-139-0000-0011'], '13900000011'],
  [['１３９ ００００ ００１１'], '13900000011'],
  [['0571 8888 8888'], undefined],
  [[], undefined],
])('of the numbers %o the person is asked at %s', (numbers, phone) => {
  // An entry without a mobile number yields no person at all, hence the optional access.
  expect(toPeople([{ name: '宋安琪', numbers }])[0]?.phone).toBe(phone)
})

test('450 numbers are looked up in three pieces', () => {
  // The pieces begin at 0, 200 and 400, and the last slice ends with the list.
  expect(slices(Array(450).fill(''), 200).map(({ length }) => length)).toEqual([200, 200, 50])
})
