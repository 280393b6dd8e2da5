import { expect, test } from 'vitest'
import { lengthsWith, remindersWith, repeatText } from './ruleTexts'
import { shownEnds } from './scheduleTexts'

test.each([
  [0, 1, [], ''],
  [1, 1, [], '每天'],
  [1, 3, [], '每3天'],
  [2, 1, [7, 1], '每周一、日'],
  [3, 1, [15, 1], '每月1、15号'],
  [4, 1, [], '每年'],
])('what repeats by unit %i reads well', (repeatUnit, repeatInterval, repeatDayList, text) => {
  expect(repeatText({ repeatUnit, repeatInterval, repeatDayList })).toBe(text)
})

test.each([
  [{ startTime: 540, endTime: 570 }, '30分钟'],
  [{ startTime: 540, endTime: 540 }, ''],
  [{ startTime: 1380, endDate: '2027-03-11', endTime: 30 }, '1小时30分钟'],
  [{ startTime: 540, endDate: '2027-03-11', endTime: 600 }, '2天'],
  [{}, '1天'],
  [{ startTime: 540 }, '1天'],
])('%o lasts %s', (more, length) => {
  expect(shownEnds({ startDate: '2027-03-10', endDate: '2027-03-10', ...more }).length).toBe(length)
})

test('a length or reminder that the lists lack has a row of its own', () => {
  expect(lengthsWith(90).at(-1)).toEqual({ value: 90, text: '1小时30分钟' })
  expect(lengthsWith(0).at(-1)).toEqual({ value: 0, text: '0分钟' })
  expect(remindersWith(-10080).at(-1)).toEqual({ value: -10080, text: '提前7天' })
  expect(remindersWith(-15)).toHaveLength(8)
})
