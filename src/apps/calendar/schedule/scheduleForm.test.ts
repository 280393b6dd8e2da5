import { reactive } from 'vue'
import { expect, test } from 'vitest'
import dayjs from 'dayjs'
import type { Schedule } from '@/model/schedules'
import { problemOf, remindersFor } from './scheduleForm'
import { useScheduleForm } from './useScheduleForm'

const MINUTE = 60_000

test.each([
  [false, 0, '无提醒'],
  [true, 0, '准点提醒'],
  [true, -30, '提前30分钟'],
  [true, -2880, '提前2天'],
  [true, -90, '提前1小时30分钟'],
  [true, 45, '延后45分钟'],
])('a reminder (%s) at %i minutes is called %s', (remind, minutes, text) => {
  const { choices, chosen } = remindersFor({ remind, interval: minutes * MINUTE })
  expect(choices[chosen]!.text).toBe(text)
})

test('the end follows the start until it is set by hand, and stays on its day', () => {
  const schedule = reactive<Schedule>({ idCode: '', title: '' })
  const form = useScheduleForm(() => schedule)
  const times = () => [schedule.startTime, schedule.endTime].map(time => dayjs(time).format('MM-DD HH:mm'))
  form.fill()
  form.setDay('2027-03-01')
  form.setStartTime(16 * 60)
  expect(times()).toEqual(['03-01 16:00', '03-01 16:00'])
  form.setEndTime(17 * 60)
  form.setStartTime(15 * 60)
  form.setDay('2027-03-02')
  expect(times()).toEqual(['03-02 15:00', '03-02 17:00'])

  expect(problemOf(schedule)).toBe('请输入日程内容')
  schedule.title = '走查'
  expect(problemOf(schedule)).toBe('')
  form.setStartTime(18 * 60)
  expect(problemOf(schedule)).toContain('不能')
})
