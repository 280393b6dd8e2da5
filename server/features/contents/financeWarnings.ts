import { EventClass } from '../../../src/model/eventClasses'
import { FinanceClass } from '../../../src/model/finance'
import type { Call } from '../../answers'
import { eventRow } from '../events/access'
import type { ContentRow } from '../events/tables'
import { sumsOf } from './financeSums'
import type { StoredBudget } from './financeTables'
import { notify } from '../chat/notices'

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

/** The content whose money changes, and those above that it counts in. */
function contentsAbove(caller: Caller, link: ContentRow): ContentRow[] {
  const parent = eventRow(caller.server, link.event)?.parent
  const above =
    parent &&
    caller.db.get<ContentRow>('SELECT * FROM contentLinks WHERE event = ? AND kind = ?', parent, FinanceClass.Content)
  return above ? [link, ...contentsAbove(caller, above)] : [link]
}

/** Changes money, and tells the creators of the contents whose limits that passed. */
export function withWarnings(call: Caller, link: ContentRow, change: () => void) {
  const watched = contentsAbove(call, link).map(one => ({ one, before: warningsOf(call, one.content) }))
  call.db.transaction(change)
  for (const { one, before } of watched) {
    const event = eventRow(call.server, one.event)!
    for (const warning of warningsOf(call, one.content))
      if (!before.includes(warning))
        notify(call.server, one.creator, {
          creator: call.user.idCode,
          title: `${warning}：${event.title}`,
          about: [{ idCode: event.idCode, classCodes: [EventClass.Event], title: event.title }],
        })
  }
}
