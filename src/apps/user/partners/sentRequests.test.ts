/*
 * Checks how phone numbers are masked and how sent requests are sorted by state.
 */
import { expect, test } from 'vitest'
import { endingOf, hidePhone, sortSent } from './sentRequests'

test.each([
  ['13800000001', '138****0001'],
  ['12345', '123****2345'],
  ['', ''],
])('%s is shown as %s', (phone, shown) => expect(hidePhone(phone)).toBe(shown))

test('what is neither open nor accepted has ended, for a reason that is known or not', () => {
  const [sender, receiver] = [{ idCode: 'a' }, { idCode: 'b' }]
  // State 1 is accepted and lands in neither list; -3 has no text of its own, so it counts as
  // ended with an empty reason.
  const { open, ended } = sortSent([0, 1, -1, -2, -3].map(state => ({ idCode: `${state}`, sender, receiver, state })))
  expect(open.map(({ state }) => state)).toEqual([0])
  expect(ended.map(endingOf)).toEqual(['已拒绝', '已过期', ''])
})
