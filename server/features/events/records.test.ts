import { expect, test } from 'vitest'
import { EventClass } from '@/model/eventClasses'
import { DAY, midnight } from '../../days'
import { classCodesOf, iso } from './records'

const { Delayed, Doing, ToStart } = EventClass
const at = (days?: number) => (days === undefined ? null : iso(midnight(days) + DAY / 2))

test.each([
  ['begun yesterday, until tomorrow', -1, 1, null, [Doing]],
  ['from tomorrow on', 1, undefined, null, [ToStart]],
  ['until yesterday', -2, -1, null, [Delayed]],
  ['begun, and coming again', -2, -1, '{}', [Doing]],
  ['due tomorrow, and nobody has begun', undefined, 1, null, []],
  ['without a time', undefined, undefined, null, []],
])('%s: %i to %i', (_what, start, end, repeatRule, expected) => {
  const row = {
    idCode: '1',
    purpose: EventClass.Task,
    finished: 0,
    public: 0,
    more: '{}',
    repeatRule,
    createTime: 0,
    changedAt: 0,
  }
  const codes = classCodesOf({ ...row, startTime: at(start), endTime: at(end) })
  expect(codes.filter(code => [Delayed, Doing, ToStart].includes(code as never))).toEqual(expected)
  expect(classCodesOf({ ...row, finished: 1, startTime: at(start), endTime: at(end) })).not.toContain(Delayed)
})
