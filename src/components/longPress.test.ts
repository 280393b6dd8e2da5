import { expect, test, vi } from 'vitest'
import { longPress } from './longPress'

test('a finger that trembles holds, one that moves on scrolls', () => {
  vi.useFakeTimers()
  vi.stubGlobal('addEventListener', vi.fn())
  const held = vi.fn()
  const press = longPress(held)
  const at = (clientY: number) => ({ clientX: 20, clientY })
  for (const [moved, times] of [
    [109, 1],
    [111, 1],
  ] as const) {
    press.pointerdown(at(100))
    press.pointermove(at(moved))
    vi.advanceTimersByTime(600)
    expect(held).toHaveBeenCalledTimes(times)
  }
  vi.unstubAllGlobals()
  vi.useRealTimers()
})
