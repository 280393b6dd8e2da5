import { EventClass } from '@/model/eventClasses'
import { isClass } from '@/model/objects'
import { ScheduleClass } from '@/model/schedules'

interface EventKind {
  text: string
  color: string
}

const SCHEDULE: EventKind = { text: '[日程]', color: '#2e8b57' }

type Kind = EventKind & { classCode: string }

/** An object may be several of these; the first one found is what lists call it. */
const kinds: Kind[] = [
  { classCode: EventClass.Project, text: '[项目]', color: '#4169e1' },
  { classCode: EventClass.FlowTask, text: '[项目]', color: '#4169e1' },
  { classCode: EventClass.Conference, text: '[汇议]', color: 'var(--mine)' },
  { classCode: EventClass.Task, text: '[子项]', color: '#808080' },
]

const repeated: Kind[] = [ScheduleClass.Repeat, ScheduleClass.Repeated].map(classCode => ({
  classCode,
  text: '[重复]',
  color: SCHEDULE.color,
}))

type Classed = { classCodes?: string[] } | null
const kindIn = (known: Kind[], object?: Classed): EventKind =>
  known.find(({ classCode }) => isClass(object, classCode)) ?? SCHEDULE

export const eventKind = (object?: Classed) => kindIn(kinds, object)
/** In a calendar it matters more that something comes again than what it is, and what is applied for is a date. */
export const scheduleKind = (object?: Classed) =>
  kindIn([...repeated, ...kinds.filter(({ classCode }) => classCode !== EventClass.FlowTask)], object)
