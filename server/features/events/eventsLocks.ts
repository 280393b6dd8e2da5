import { ContentClass, EventClass } from '../../../src/model/eventClasses'
import { refuse } from '../../answers'
import { moreOf } from './eventsAccess'
import type { EventRow } from './eventsTables'

const isLocked = (event?: Pick<EventRow, 'more'>) => !!event && !!moreOf(event).states?.includes(EventClass.Locked)

const fixed: string[] = [
  ContentClass.Schedule,
  ContentClass.TimeSection,
  ContentClass.Fee,
  ContentClass.RequirementList,
]

/** What was agreed on stays as it is while an event is locked: title, times, fees and requirements. */
export const isAgreed = (event: Pick<EventRow, 'more'> | undefined, kind?: string) =>
  isLocked(event) && (!kind || fixed.includes(kind))

export function refuseAgreed(event: Pick<EventRow, 'more'>, kind?: string) {
  if (isAgreed(event, kind)) refuse('事项已锁定，请先解锁', 'event.locked')
}
