// @vitest-environment jsdom
import { expect, onTestFinished, test, vi } from 'vitest'
import { answerRequests, hearVoices } from '@/kit/testing'
import { FieldName_result, FieldName_returnCode, FieldName_returnContent, RETURNCODE_SUCCESS } from '@/model/constants'
import * as calls from '../calls'
import { running } from '../running'
import { fillSubject } from '../session'
import { QNMsgService } from './messageService'

interface Asked {
  before?: string
  size: number
}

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

test('whoever reads on while the list is renewed keeps his place', async () => {
  onTestFinished(() => running.teardown())
  fillSubject({ idCode: 'user@1_1', name: '周敏', imId: 'zhou', imPassword: '' })
  const boxes = Array.from({ length: 40 }, (_, n) => ({
    idCode: `box@${n}`,
    topic: { idCode: `topic@${n}` },
    lastModifyTime: 'x',
  }))
  const answers: (() => void)[] = []
  vi.spyOn(calls, 'query').mockResolvedValue({ result: [] })
  vi.spyOn(calls, 'executeBffAction').mockImplementation((async (_code: string, { vars }: { vars: Asked }) => {
    await new Promise<void>(done => answers.push(done))
    const from = vars.before ? 20 : 0
    return { result: { boxes: boxes.slice(from, from + vars.size), topped: [], newCount: 0, isPageEnd: false } }
  }) as never)
  const { state } = QNMsgService
  const first = QNMsgService.sync()
  answers.shift()!()
  await first
  const renewed = QNMsgService.sync()
  const more = QNMsgService.getMoreMsgBoxes()
  answers.pop()!()
  await more
  answers.pop()!()
  await renewed
  expect(state.boxes).toHaveLength(40)
})
