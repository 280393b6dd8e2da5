import dayjs from 'dayjs'
import type { Schedule } from '@/model/schedules'
import { byOwnClock } from '@/services/teamClock'

interface RecentDay {
  /** "2026年12月22日 星期二" */
  day: string
  schedules: Schedule[]
}

function headingOf({ scheduleContent = {} }: Schedule) {
  const day = dayjs(byOwnClock(scheduleContent).startDate)
  return `${day.format('YYYY年MM月DD日')} 星期${'天一二三四五六'[day.day()]}`
}

/** A list that is sorted by time, under its days. */
export function byDay(schedules: Schedule[]): RecentDay[] {
  const days: RecentDay[] = []
  for (const schedule of schedules) {
    const day = headingOf(schedule)
    if (days.at(-1)?.day === day) days.at(-1)!.schedules.push(schedule)
    else days.push({ day, schedules: [schedule] })
  }
  return days
}
