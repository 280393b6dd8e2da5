import { toRaw } from 'vue'
import { signsOf } from '@/model/signs'
import type { Commented } from '@/model/comments'
import { EventClass } from '@/model/eventClasses'
import type { ListItem, Numbered } from '@/model/eventCodes'
import type { ContentLink, DEvent, EventParent } from '@/model/events'
import { isClass } from '@/model/objects'
import { isSame } from '@/services/eventCopies/eventMerge'
import { placeOf } from '../place'

/** A line that shows an event which lives elsewhere. */
export const isReference = (item?: Partial<ListItem>) => !!item?.classCodes?.some(code => code.endsWith('Refer'))

/**
 * Others don't see a line before its first words. Thousands are asked at each change, and to be watched inside their
 * classes takes longer than all else; these are only ever replaced.
 */
export const isShown = ({ newEditing, event }: ListItem) =>
  !newEditing && !isClass({ classCodes: toRaw(event?.classCodes) }, EventClass.Deleted)

/** What the line shows has files of its own when it is an event. */
export const contentOf = (item?: Partial<ListItem>) => (item?.event ? item.event.content : item)

/** How many people's words stand under what the line shows. */
export const commentsOf = (item?: Partial<ListItem>) => (contentOf(item) as Commented | undefined)?._commentCount ?? 0

/** A line that was begun and left. Files, links, comments and other people count as words. */
export function isEmptyItem(item: Partial<ListItem>) {
  const { newEditing, title, event } = item
  const { attachments, links } = contentOf(item) ?? {}
  const holds = attachments?.length || links?.length || commentsOf(item) || (event?.members?.length ?? 0) > 1
  return !!newEditing && !title && !holds
}

/** The order number of the line that now stands at this place, from its neighbours' numbers. */
export function indexAt(items: Pick<ListItem, 'index'>[], place: number) {
  const [before, after] = [items[place - 1], items[place + 1]].map(item => item?.index)
  if (before === undefined) return (after ?? 1) - 1
  return after === undefined ? before + 1 : (before + after) / 2
}

/** The lines with one of them where another one stands. Only its own order number changes. */
export function placedAt(items: ListItem[], item: ListItem, next: ListItem) {
  const place = items.findIndex(({ idCode }) => idCode === next.idCode)
  const order = items.filter(({ idCode }) => idCode !== item.idCode)
  order.splice(place, 0, item)
  const index = indexAt(order, place)
  order[place] = { ...item, index }
  return { order, index }
}

/** After a move for which the server had to number the whole list anew. */
export function renumber(all: { idCode: string; index?: number }[], fresh?: Numbered[] | null) {
  if (!fresh) return
  const numbers = new Map(fresh.map(({ idCode, index }) => [idCode, index]))
  for (const one of all) one.index = numbers.get(one.idCode) ?? one.index
}

/** The lines as they are now. Those that have stayed the same keep their records, and aren't drawn again. */
export function renewed(before: ListItem[] = [], now: ListItem[]) {
  const known = new Map(toRaw(before).map(item => [item.idCode, item]))
  return now.map(item => {
    const held = known.get(item.idCode)
    return held && isSame(held, item) ? held : item
  })
}

const MOST_CHARACTERS = 10

/** The event's other lists of a kind, by their numbers on the page, which often tell more than equal titles. */
export function otherLists(links: ContentLink[] = [], kind: string, current: string) {
  return links
    .filter(({ contentClassCode }) => contentClassCode === kind)
    .map((link, n) => {
      const characters = signsOf(link.title ?? '')
      const title = characters.slice(0, MOST_CHARACTERS).join('')
      const name = `${n + 1}. ${title}${characters.length > MOST_CHARACTERS ? '...' : ''}`
      return { link, name }
    })
    .filter(({ link }) => link.content?.idCode !== current)
}

const firstLine = ({ title = '' }: EventParent = {}) => {
  const [first = '', ...others] = title.split('\n')
  return others.length ? `${first}...` : first
}

/** Where the event lives to which a line refers. */
export const sourceOf = (event: DEvent) => (event.parent?.idCode ? placeOf(event, firstLine) : firstLine(event))
