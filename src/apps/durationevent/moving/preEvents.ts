import { ContentClass } from '@/model/eventClasses'
import type { ListItem } from '@/model/eventCodes'
import type { DEvent, PreEvent } from '@/model/events'
import { END_START } from '@/model/moving'
import { halfWidth } from '@/model/signs'
import { isShown } from '@/event/items/listItems'

/** A task under its number, and what has to end before it starts. */
export interface NumberedTask {
  event: DEvent
  /** the numbers of those tasks, as the user writes them */
  text: string
  isWrong?: boolean
  /** those tasks, once the text was read */
  before?: DEvent[]
}

/** The tasks of all lists of an event in one series. */
export function numbered({ contentLinks = [] }: DEvent): NumberedTask[] {
  const events = contentLinks
    .filter(({ contentClassCode }) => contentClassCode === ContentClass.SubEventList)
    .flatMap(({ content }) => (content?.items as ListItem[] | undefined) ?? [])
    .filter(isShown)
    .flatMap(({ event }) => event ?? [])
  const numbers = new Map(events.map(({ idCode }, place) => [idCode, place + 1]))
  return events.map(event => {
    const found = new Set((event.pres ?? []).flatMap(({ pre }) => numbers.get(pre?.idCode) ?? []))
    return { event, text: [...found].map(String).sort().join() }
  })
}

/**
 * The numbers in a text, each once; undefined when one of them isn't a task's. The keys for numbers have a point on many
 * phones, but no comma.
 */
export function readNumbers(text: string, last: number): number[] | undefined {
  if (!text) return []
  const numbers = halfWidth(text)
    .split(/[,、.]/)
    .map(piece => Number.parseInt(piece, 10))
  return numbers.every(number => number >= 1 && number <= last) ? [...new Set(numbers)] : undefined
}

/** What is new and what is gone, of the tasks whose text was read. A relation that is there twice goes once. */
export function changes(tasks: NumberedTask[]) {
  const bulkAdd: PreEvent[] = []
  const bulkDel: PreEvent[] = []
  for (const { event, before } of tasks) {
    if (!before) continue
    const missing = new Set(before.map(({ idCode }) => idCode))
    for (const relation of event.pres ?? [])
      if (relation.pre && !missing.delete(relation.pre.idCode)) bulkDel.push(relation)
    for (const idCode of missing) bulkAdd.push({ linkType: END_START, pre: { idCode }, post: { idCode: event.idCode } })
  }
  return { bulkAdd, bulkDel }
}
