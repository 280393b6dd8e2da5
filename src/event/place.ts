import type { DEvent, EventParent } from '@/model/events'

const BRIEF = 8
const briefOf = ({ title = '' }: EventParent) => (title.length > BRIEF ? `${title.slice(0, BRIEF)}...` : title)

/**
 * Where an event stands.
 *
 * | the parent is              | shown                         |
 * |----------------------------|-------------------------------|
 * | the top itself             | the top                       |
 * | right below the top        | the top \ the parent          |
 * | further down               | the top \ ... \ the parent    |
 */
export function placeOf({ parent, root }: Pick<DEvent, 'parent' | 'root'>, nameOf = briefOf): string {
  if (!parent?.idCode) return ''
  if (!root?.idCode || root.idCode === parent.idCode) return nameOf(parent)
  const between = parent.parent?.idCode === root.idCode ? '' : '... \\ '
  return `${nameOf(root)} \\ ${between}${nameOf(parent)}`
}
