import { afterEach, expect, test, vi } from 'vitest'
import { hearVoices } from '@/kit/testing'
import { $utils } from '@/services'
import { running } from '@/services/running'
import { globalData } from '@/services/startupData'
import { handleClickMessage, hearPush, openTappedEarly } from './startupPushes'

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

test('the log tells neither what was said nor, after a sign-out, what its reader did', async () => {
  hearVoices()
  const push = { type: 'message.new', data: { message: { content: { text: '只给你看' } } } }
  await hearPush(push, false)
  await handleClickMessage('', push)
  const log = () => $utils.qnLogs.getLogs().join()
  expect(log()).toContain('message.new')
  expect(log()).not.toContain('只给你看')
  running.teardown()
  expect(log()).not.toContain('message.new')
})
