import type { Call } from '../../answers'
import type { Db } from '../../db'
import { eventRow } from '../events/access'
import { managerOf, obstacleIn } from '../events/owners'
import type { ContentRow } from '../events/tables'
import { sumsOf, wholesOf } from './financeSums'
import type { StoredBudget } from './financeTables'
import { aboutEvent, tell } from '../chat/notices'

type Caller = Pick<Call, 'server' | 'db' | 'user'>

const OVER = '实际支出超过预警线'
const SHORT = '余额低于预警值'

function warningsOf({ db }: Caller, content: string) {
  const link = db.get<ContentRow>('SELECT * FROM contentLinks WHERE content = ?', content)!
  const { checkPay, checkPayRate = 0, checkRest, checkRestValue = 0 } = JSON.parse(link.data) as StoredBudget
  const { paySum, incomeSum, budgetPay } = sumsOf(db, link)
  return [
    ...(checkPay && budgetPay && paySum > (budgetPay * checkPayRate) / 100 ? [OVER] : []),
    ...(checkRest && incomeSum - paySum < checkRestValue ? [SHORT] : []),
  ]
}

/** The content whose money changes, and all that it counts in: of the events above, and of those that link to it. */
function contentsWith(db: Db, link: ContentRow, found: ContentRow[] = []): ContentRow[] {
  if (found.some(({ content }) => content === link.content)) return found
  found.push(link)
  const linking = db.all<ContentRow>(
    'SELECT * FROM contentLinks WHERE content IN (SELECT content FROM financeRefers WHERE referTo = ? AND sumMode > 0)',
    link.content,
  )
  for (const one of [...wholesOf(db, link), ...linking]) contentsWith(db, one, found)
  return found
}

/** Changes money, and tells the creators of the contents whose limits that passed: also who passes his own. */
export function withWarnings(call: Caller, link: ContentRow, change: () => void) {
  const watched = contentsWith(call.db, link).map(one => ({ one, before: warningsOf(call, one.content) }))
  call.db.transaction(change)
  for (const { one, before } of watched) {
    const event = eventRow(call.server, one.event)!
    // what only its maker sees concerns nobody else
    const isGone = !one.isPrivate && obstacleIn(call.server, one.creator, event)
    const watcher = (isGone && managerOf(call.server, event)) || one.creator
    for (const warning of warningsOf(call, one.content))
      if (!before.includes(warning))
        tell(call.server, watcher, {
          creator: call.user.idCode,
          title: `${warning}：${event.title}`,
          about: [aboutEvent(event)],
        })
  }
}
