import { ContentClass, EventClass } from '@/model/eventClasses'
import { refuse } from '../../answers'
import type { TeamServer } from '../../teamServer'
import { moreOf } from './access'
import type { EventRow } from './tables'
import { saveMore } from './write'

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

export function refuseAgreed(event: Pick<EventRow, 'more' | 'purpose'>, kind?: string) {
  const isAsked = event.purpose === EventClass.FlowTask
  if (isAgreed(event, kind)) refuse(isAsked ? '申请已提交，退回后才能修改' : '事项已锁定，请先解锁', 'event.locked')
}

export function setLocked(server: TeamServer, event: EventRow, locked: boolean) {
  const more = moreOf(event)
  const others = (more.states ?? []).filter(state => state !== EventClass.Locked)
  saveMore(server, event.idCode, { ...more, states: locked ? [...others, EventClass.Locked] : others })
}
