import { signsOf } from '@/model/signs'
import type { ContentLink } from '@/model/events'
import type { SubEventContent } from '@/model/moving'
import { cutTitle } from '@/event/utils/cutTitle'

const WIDEST = 160

/** An event that stands in another one is known by its own title. */
export const nameOf = ({ content, title }: ContentLink) =>
  (content as SubEventContent | undefined)?.event?.title || title

/** An expanded content's title on its card. */
export function shownTitle(title = ''): string {
  return cutTitle(title, WIDEST).replaceAll('\n', ' ')
}

/** Folded, it leaves room for what the content sums up to. */
export function foldedTitle(title = '', hasRemark: boolean): string {
  const [first = '', ...others] = title.split('\n')
  const most = hasRemark ? 6 : 12
  const characters = signsOf(first)
  return characters.length > most || others.length ? `${characters.slice(0, most).join('')}...` : first
}
