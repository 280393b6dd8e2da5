// @vitest-environment jsdom
import { expect, test, vi } from 'vitest'
import { dragSort } from './dragSort'

test('a row follows the finger that holds it, whatever another one does', async () => {
  vi.useFakeTimers()
  const list = document.createElement('div')
  document.body.append(list)
  for (const text of ['a', 'b', 'c']) {
    const row = Object.assign(document.createElement('p'), { textContent: text })
    Object.defineProperty(row, 'offsetHeight', { value: 50 })
    Object.assign(row, { animate: () => undefined })
    list.append(row)
  }
  const dropped = vi.fn()
  dragSort(list, { isOff: () => false, bringAround: async () => false, feedback: () => undefined, dropped })
  const touch = (type: string, pointerId: number, clientY: number) => {
    const event = new MouseEvent(type, { bubbles: true, clientY })
    Object.assign(event, { pointerId, isPrimary: pointerId === 1 })
    list.children[0]!.dispatchEvent(event)
  }
  touch('pointerdown', 1, 10)
  await vi.advanceTimersByTimeAsync(500)
  touch('pointermove', 1, 60)
  touch('pointermove', 2, 200)
  touch('pointerup', 2, 200)
  expect(dropped).not.toHaveBeenCalled()
  touch('pointerup', 1, 60)
  expect(dropped.mock.calls).toEqual([[0, 1]])
  vi.useRealTimers()
})
