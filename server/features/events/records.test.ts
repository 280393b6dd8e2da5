import { expect, test } from 'vitest'
import { EventClass } from '@/model/eventClasses'
import { ScheduleClass } from '@/model/schedules'
import { DAY, midnight } from '../../days'
import { classCodesOf, iso, type StatedRow } from './records'

const { Delayed, Doing, ToStart } = EventClass
const at = (days?: number) => (days === undefined ? null : iso(midnight(days) + DAY / 2))

const meeting = { purpose: EventClass.Meeting }
const day = { purpose: EventClass.Memo, more: JSON.stringify({ states: [ScheduleClass.Repeated] }) }

test.each<[string, number | undefined, number | undefined, string | null, string[], Partial<StatedRow>?]>([
  ['begun yesterday, until tomorrow', -1, 1, null, [Doing]],
  ['from tomorrow on', 1, undefined, null, [ToStart]],
  ['until yesterday', -2, -1, null, [Delayed]],
  ['begun, and coming again', -2, -1, '{}', [Doing]],
  ['due tomorrow, and nobody has begun', undefined, 1, null, []],
  ['without a time', undefined, undefined, null, []],
  ['a meeting that is over, and comes again', -2, -1, '{}', [], meeting],
  ['a day of what repeats, without an end', -2, undefined, null, [], day],
  ['one that is to come', 1, undefined, null, [ToStart], day],
])('%s: %i to %i', (_what, start, end, repeatRule, expected, changed) => {
  const row = {
    idCode: '1',
    purpose: EventClass.Task,
    finished: 0,
    public: 0,
    more: '{}',
    repeatRule,
    createTime: 0,
    changedAt: 0,
    ...changed,
  }
  const codes = classCodesOf({ ...row, startTime: at(start), endTime: at(end) })
  expect(codes.filter(code => [Delayed, Doing, ToStart].includes(code as never))).toEqual(expected)
  expect(classCodesOf({ ...row, finished: 1, startTime: at(start), endTime: at(end) })).not.toContain(Delayed)
})
