import { expect, test, vi } from 'vitest'
import type { ActionRecord } from '@/model/actions'
import { menuEntries } from './actionMenu'

const action = (name: string, order?: number, menuGroup?: string): ActionRecord => ({
  name,
  order,
  clientOptions: { menuGroup },
})
const names = (actions: ActionRecord[] = []) => actions.map(({ name }) => name).join(' ')

test.each([
  { given: [action('b', 20), action('a', 10)], top: 'a b', groups: [] },
  { given: [action('none'), action('zero', 0), action('late', 30_000)], top: 'late none zero', groups: [] },
  {
    given: [action('x2', 2, 'X'), action('a', 1), action('y', 1, 'Y'), action('x1', 1, 'X'), action('none')],
    top: 'a X Y none',
    groups: ['x1 x2', 'y'],
  },
])('$top', ({ given, top, groups }) => {
  const entries = menuEntries(given, () => undefined)
  expect(names(entries)).toBe(top)
  expect(entries.filter(({ functionType }) => functionType === -1).map(entry => names(entry.subActions))).toEqual(
    groups,
  )
})

test('a group stands after everything with an order of its own, and opens its actions', () => {
  const open = vi.fn()
  const [entry] = menuEntries([action('x', 1, 'X')], open)
  expect(entry).toMatchObject({ order: 20_100, visible: true, enabled: true })
  entry!.onExecute!()
  expect(names(open.mock.calls[0]![0])).toBe('x')
})
