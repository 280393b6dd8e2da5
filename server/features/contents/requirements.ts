import { ContentClass } from '@/model/eventClasses'
import { addableKind } from '../events/adding'

/** What it answers stands with the other lists of an event. */
addableKind(
  ContentClass.RequirementList,
  { title: '要求', icon: 'e6c5', viewPath: 'apps/durationevent/cards/CtlRequirementListContent' },
  { order: 35 },
)
