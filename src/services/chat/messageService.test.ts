// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from 'vitest'
import { answerRequests, hearVoices } from '@/kit/testing'
import { FieldName_result, FieldName_returnCode, FieldName_returnContent, RETURNCODE_SUCCESS } from '@/model/constants'
import { running } from '../running'
import { fillSubject } from '../session'
import { QNMsgService } from './messageService'

test('a list that a bad line has kept from being renewed comes by itself', async () => {
  const { toasts } = hearVoices()
  vi.useFakeTimers()
  onTestFinished(() => {
    running.teardown()
    vi.useRealTimers()
  })
  fillSubject({ idCode: 'user@1_1', name: '周敏', imId: 'zhou', imPassword: '' })
  let isUp = false
  answerRequests(() => {
    if (!isUp) throw new TypeError('Failed to fetch')
    const result = { boxes: [], topped: [], newCount: 3, isPageEnd: true }
    return Response.json({
      [FieldName_returnCode]: RETURNCODE_SUCCESS,
      [FieldName_returnContent]: { [FieldName_result]: result },
    })
  })
  await QNMsgService.renew()
  isUp = true
  await vi.advanceTimersByTimeAsync(10_000)
  expect([QNMsgService.state.newCount, toasts]).toEqual([3, []])
})
