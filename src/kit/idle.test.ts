import { expect, onTestFinished, test, vi } from 'vitest'
import { whenIdle, whenStill } from './idle'

test('what can wait is done also where the browser knows no idle moment until it draws again', async () => {
  onTestFinished(() => void vi.unstubAllGlobals())
  let waiting: IdleRequestCallback[] = []
  vi.stubGlobal('requestIdleCallback', (work: IdleRequestCallback) => waiting.push(work))
  vi.stubGlobal('requestAnimationFrame', () => {
    const known = waiting
    waiting = []
    for (const work of known) work({ didTimeout: false, timeRemaining: () => 50 })
  })
  const done: string[] = []
  whenIdle(() => done.push('idle'))
  whenStill(() => done.push('still'))
  await expect.poll(() => done).toEqual(['idle', 'still'])
})
