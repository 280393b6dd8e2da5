import type { ActionPath } from '@/apps/actions'
import type { NewEventKind } from '@/model/newEvents'
import { $utils } from '@/services'

interface LocalAction {
  path: ActionPath
  image: string
}

/** How the app begins what the server offers. */
const localActions = new Map<string, LocalAction>([
  ['action.task.new', { path: 'apps/durationevent/newSubEventItem', image: '/static/imgs/covers/clipboard.svg' }],
  ['action.notice.new', { path: 'apps/message/shareEvent', image: '/static/imgs/covers/idea.svg' }],
  ['action.goal.new', { path: 'apps/durationevent/newProjectWithDialog', image: '/static/imgs/covers/rocket.svg' }],
])
export const localActionOf = ({ actionCode = '' }: NewEventKind) => localActions.get(actionCode)

/** A kind that this app can't begin yet is shown all the same. */
export function kindsOf(rules: { output?: NewEventKind }[]): NewEventKind[] {
  const kinds = rules.flatMap(({ output }) => (output?.actionCode ? [output] : []))
  return kinds.map(kind => {
    const action = localActionOf(kind)
    if (!action) $utils.qnLogs.log('找不到action: ', kind.actionCode)
    return { ...kind, image: kind.image || action?.image }
  })
}
