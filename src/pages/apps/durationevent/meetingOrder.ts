import dayjs from 'dayjs'
import type { MeetingItem } from '@/model/meetings'

/** The next one first; those that nobody has set a time for stand last. */
export const byStart = (one: MeetingItem, two: MeetingItem) => {
  const [first, second] = [one.event?.startTime, two.event?.startTime]
  if (!first || !second) return Number(!first) - Number(!second)
  return first < second ? -1 : Number(first > second)
}

/** It took place before today. */
export const isOver = ({ event }: MeetingItem, now = dayjs()) =>
  !!event?.startTime && dayjs(event.endTime ?? event.startTime).isBefore(now, 'day')
