import { afterEach, expect, test, vi } from 'vitest'
import { hearVoices } from '@/kit/testing'
import { $utils } from '@/services'
import { globalData } from '@/services/startupData'
import { hearPush, openTappedEarly } from './startupPushes'

afterEach(() => void Object.assign(globalData, { isLogging: false }))

test('notifications tapped during a login open after it, also behind one that fails', async () => {
  const heard = hearVoices()
  const opened: string[] = []
  vi.spyOn($utils.IMService, 'handlePushMessage').mockImplementation(async push => {
    opened.push(push!.type)
    if (push!.type === 'b') throw new Error('no topic')
  })
  globalData.isLogging = true
  for (const type of ['a', 'c', 'b']) await hearPush({ type }, true)
  expect(opened).toEqual([])
  await openTappedEarly()
  expect(opened).toEqual(['a', 'c', 'b'])
  expect(heard.isLoading).toBe(false)
  await openTappedEarly()
  expect(opened).toHaveLength(3)
})
