import { ContentClass } from '@/model/eventClasses'
import type { DEvent } from '@/model/events'

/** For a server that says nothing about it. */
const usual: unknown[] = [
  ContentClass.Schedule,
  ContentClass.Fee,
  ContentClass.SubEventList,
  ContentClass.MeetingList,
  ContentClass.Result,
]

/** Which kinds of content an event shows. */
export function shownKinds({ _contentSettings, _settings }: DEvent): Set<unknown> {
  const said = _contentSettings ? _contentSettings.option : _settings?.['option.eventContent']
  if (!said?.length) return new Set(usual)
  return new Set(said.flatMap(({ clientOptions }) => (clientOptions?.visible ? clientOptions.classCode : [])))
}
