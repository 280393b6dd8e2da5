import { beforeEach, expect, test, vi } from 'vitest'
import { voices } from '@/kit/voices'
import type { ActionRecord } from '@/model/actions'
import { $utils } from '@/services'
import { Failure } from '@/services/failure'
import { useActionRun, type RunParams } from './useActionRun'

const { Bff, Client } = $utils.DC.FunctionType
const execute = vi.spyOn($utils.uiService, 'executeAction')
const mark = vi.spyOn(voices, 'showLoading').mockReturnValue()
const toast = vi.spyOn(voices, 'toast').mockReturnValue()
const notice = vi.fn()
beforeEach(() => vi.clearAllMocks())

const run = (action: ActionRecord, params: RunParams, fixed?: RunParams) =>
  useActionRun(() => fixed, notice).executeAction(action, params)

const given = { object: { idCode: 'a' }, vars: { n: 1 } }
test.each([
  { fixed: undefined, ran: given },
  { fixed: {}, ran: { object: { idCode: 'a' }, vars: {} } },
  { fixed: { object: { idCode: 'b' }, vars: { m: 2 } }, ran: { object: { idCode: 'b' }, vars: { m: 2 } } },
])("the container's own parameters $fixed", async ({ fixed, ran }) => {
  execute.mockResolvedValueOnce({ status: 'OK', result: 7 })
  await run({ functionType: Bff }, given, fixed)
  expect(execute.mock.calls[0]![1]).toMatchObject(ran)
  expect(execute.mock.calls[0]![1]!.vars).toEqual(ran.vars)
  expect(notice).toHaveBeenCalledWith('action_succeed', expect.objectContaining({ status: 'OK', result: 7 }))
})

test.each([
  { what: 'refused', type: Bff, error: new Failure('没有权限', { code: 'no' }), marked: 1, said: ['没有权限'] },
  { what: 'failed on the phone', type: Client, error: new Failure('没有内容'), marked: 0, said: ['没有内容'] },
  { what: 'given up by the user', type: Client, error: undefined, marked: 0, said: [] },
])('an action that is $what', async ({ type, error, marked, said }) => {
  execute.mockRejectedValueOnce(error)
  await run({ functionType: type }, {})
  expect(mark).toHaveBeenCalledTimes(marked)
  expect(toast.mock.calls.map(([text]) => text)).toEqual(said)
  expect(notice).toHaveBeenCalledWith('action_failed', expect.objectContaining({ status: -1, result: error }))
})
