import type { DEvent, EventParent } from '@/model/events'
import { signsOf } from '@/model/signs'

const BRIEF = 8
function briefOf({ title = '' }: EventParent) {
  const signs = signsOf(title)
  return signs.length > BRIEF ? `${signs.slice(0, BRIEF).join('')}...` : title
}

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
