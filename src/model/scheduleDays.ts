import { dayOf } from './teamDays'

/** When something takes place: days as texts, and minutes after midnight, which are below 0 for a day as a whole. */
export interface ScheduleDays {
  startDate?: string
  endDate?: string
  startTime?: number
  endTime?: number
}

/** "09:05" */
export const clockText = (minutes = -1) =>
  minutes < 0 ? '' : [Math.floor(minutes / 60), minutes % 60].map(part => String(part).padStart(2, '0')).join(':')

const thisYear = () => dayOf(Date.now()).slice(0, 4)

/** "11月18日", or "2027年1月4日" where its reader has another year in mind */
export function dayText(day: string, known = thisYear()) {
  const [year, month, date] = day.split('-')
  return `${year === known ? '' : `${year}年`}${Number(month)}月${Number(date)}日`
}

/** "11月18日 14:00 至 16:00", or "截止 11月18日 16:00" for what has an end alone */
export function daysInWords({ startDate, endDate, startTime, endTime }: ScheduleDays) {
  const text = (day?: string, minutes?: number, known?: string) =>
    [day && dayText(day, known), clockText(minutes)].filter(Boolean).join(' ')
  const isOnlyDue = !!endDate && (!startDate || (startDate === endDate && clockText(endTime) && !clockText(startTime)))
  if (isOnlyDue) return `截止 ${text(endDate, endTime)}`
  const end = text(endDate === startDate ? '' : endDate, endTime, startDate?.slice(0, 4))
  return [text(startDate, startTime), end && `至 ${end}`].filter(Boolean).join(' ')
}
