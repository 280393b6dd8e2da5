import { expect, onTestFinished, test, vi } from 'vitest'
import { eventCopies } from './eventCopies'

test('a browser whose storage never answers keeps nobody waiting', async () => {
  vi.useFakeTimers()
  vi.stubGlobal('indexedDB', { open: () => ({}) })
  onTestFinished(() => {
    vi.useRealTimers()
    vi.unstubAllGlobals()
  })
  const read = eventCopies.get('event')
  await vi.advanceTimersByTimeAsync(5000)
  expect(await read).toBeUndefined()
  await eventCopies.set('event', { title: '走查' })
  expect(await eventCopies.get('event')).toEqual({ title: '走查' })
})
