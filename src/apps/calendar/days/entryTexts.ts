import type { ScheduleEntry } from './dayGroups'

/** Whatever a schedule is about names it. Of several lines the first one shows. */
export function entryTitle({ event, main }: ScheduleEntry): string {
  const [first = '', ...others] = (event.main?.title ?? main?.title ?? event.title ?? '').trim().split('\n')
  return others.length ? `${first}...` : first
}

export function entryTime({ wholeDay, isContract, isStart, isEnd, showTime = '', showEndTime = '' }: ScheduleEntry) {
  if (!wholeDay) return `${showTime} - ${showEndTime}`
  if (isContract) return '签约'
  if (isStart) return '开始'
  return isEnd ? '结束' : '全天'
}
