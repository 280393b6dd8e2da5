import type { Repeating } from '@/model/schedules'
import { lengthLabel, offsetLabel } from './scheduleForm'

export interface Choice {
  /** minutes */
  value: number
  text: string
}

const lengths: Choice[] = [
  { value: 30, text: '半小时' },
  { value: 60, text: '1小时' },
  { value: 120, text: '2小时' },
  { value: 180, text: '3小时' },
  { value: 240, text: '4小时' },
  { value: 480, text: '8小时' },
]
const reminders: Choice[] = [
  { value: 0, text: '正点提醒' },
  { value: -5, text: '提前5分钟' },
  { value: -15, text: '提前15分钟' },
  { value: -30, text: '提前半小时' },
  { value: -60, text: '提前1小时' },
  { value: -120, text: '提前2小时' },
  { value: -1440, text: '提前1天' },
  { value: -2880, text: '提前2天' },
]

/** The usual choices, and one for a value that they lack. */
const including = (choices: Choice[], value: number, label: (value: number) => string) =>
  choices.some(choice => choice.value === value) ? choices : [...choices, { value, text: label(value) }]
export const lengthsWith = (minutes?: number) =>
  minutes === undefined ? lengths : including(lengths, minutes, lengthLabel)
export const remindersWith = (minutes: number) => including(reminders, minutes, offsetLabel)

/** By `repeatUnit`. */
export const repeats = ['不重复', '每几天', '每周几', '每月几号', '每年']
export const weekdays = ['星期一', '星期二', '星期三', '星期四', '星期五', '星期六', '星期日']

/** "每周一、三"; empty for what doesn't repeat. */
export function repeatText({ repeatUnit, repeatInterval = 1, repeatDayList = [] }: Repeating): string {
  const days = [...repeatDayList].sort((one, two) => one - two)
  if (repeatUnit === 1) return repeatInterval > 1 ? `每${repeatInterval}天` : '每天'
  if (repeatUnit === 2) return `每周${days.map(day => weekdays[day - 1]?.at(-1)).join('、')}`
  if (repeatUnit === 3) return `每月${days.join('、')}号`
  return repeatUnit === 4 ? '每年' : ''
}
