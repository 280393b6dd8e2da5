import type { ContentLink, DEvent } from '@/model/events'

/** Where the order that the user wants stands among the event's settings on his device. */
export const SORT_MODE = 'subEvent_sortMode'
export const OWN_ORDER = 0
const OLDEST_FIRST = 1
const NEWEST_FIRST = 2
export const sortModes = [
  { name: '按时间倒序', value: NEWEST_FIRST },
  { name: '按时间正序', value: OLDEST_FIRST },
  { name: '默认次序', value: OWN_ORDER },
]

export const sortModeOf = ({ _settings_local: settings }: Pick<DEvent, '_settings_local'>) =>
  Number(settings?.[SORT_MODE]) || OWN_ORDER

const madeAt = ({ _created_by: time }: ContentLink) => Date.parse(time ?? '') || 0

/** The events inside another one as they are shown. Their own order is the one that they come in. */
export function sorted(links: ContentLink[], mode: number): ContentLink[] {
  if (mode === OWN_ORDER) return links
  const turn = mode === NEWEST_FIRST ? -1 : 1
  return [...links].sort((one, other) => turn * (madeAt(one) - madeAt(other)))
}
