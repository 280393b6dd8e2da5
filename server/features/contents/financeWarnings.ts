import { FinanceClass } from '@/model/finance'
import type { Call } from '../../answers'
import type { Db } from '../../db'
import type { TeamServer } from '../../teamServer'
import { whenAdded } from '../../upgrades'
import { eventRow } from '../events/access'
import { managerOf, obstacleIn } from '../events/owners'
import { whenMoved, WHOLE } from '../events/places'
import type { ContentRow } from '../events/tables'
import { cents, sumsOf, wholesOf } from './financeSums'
import type { StoredBudget } from './financeTables'
import { aboutEvent, tell } from '../chat/notices'

const OVER = '实际支出超过预警线'
const SHORT = '余额低于预警值'

function warningsOf(db: Db, link: ContentRow) {
  const { checkPay, checkPayRate = 0, checkRest, checkRestValue = 0 } = JSON.parse(link.data) as StoredBudget
  if (!checkPay && !checkRest) return []
  const { paySum, incomeSum, budgetPay } = sumsOf(db, link)
  return [
    ...(checkPay && budgetPay && cents(paySum - (budgetPay * checkPayRate) / 100) > 0 ? [OVER] : []),
    ...(checkRest && cents(incomeSum - paySum - checkRestValue) < 0 ? [SHORT] : []),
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

/** Answers which limits of a content were passed since it was asked last. */
function newWarnings(db: Db, link: ContentRow) {
  const known = db.get<{ warnings: string }>('SELECT warnings FROM financeWarned WHERE content = ?', link.content)
  const [before, now] = [known?.warnings ?? '[]', warningsOf(db, link)]
  const warnings = JSON.stringify(now)
  if (warnings === before) return []
  db.insert('financeWarned', { content: link.content, warnings }, 'replace')
  return now.filter(warning => !before.includes(warning))
}

/** Tells the creators of the contents whose limits were passed, also who passes his own. */
function tellPassed(server: TeamServer, { content }: ContentRow, by?: string) {
  const link = server.db.get<ContentRow>('SELECT * FROM contentLinks WHERE content = ?', content)!
  const event = eventRow(server, link.event)!
  // what only its maker sees concerns nobody else
  const isGone = !link.isPrivate && obstacleIn(server, link.creator, event)
  const watcher = (isGone && managerOf(server, event)) || link.creator
  for (const warning of newWarnings(server.db, link))
    tell(server, watcher, {
      creator: by ?? event.changedBy,
      title: `${warning}：${event.title}`,
      about: [aboutEvent(event)],
    })
}

/** Changes money. */
export function withWarnings({ server, user }: Pick<Call, 'server' | 'user'>, link: ContentRow, change: () => void) {
  const watched = contentsWith(server.db, link)
  server.db.transaction(change)
  for (const one of watched) tellPassed(server, one, user.idCode)
}

const WATCHED = `kind = '${FinanceClass.Content}' AND (data ->> 'checkPay' OR data ->> 'checkRest')`

/** Events bring their money along, and what is shown again counts again. */
whenMoved((server, whole) => {
  const watched = server.db.all<ContentRow>(
    `SELECT * FROM contentLinks WHERE ${WATCHED} AND (event IN ${WHOLE} OR content IN (
       SELECT financeRefers.content FROM financeRefers JOIN contentLinks ON contentLinks.content = referTo
       WHERE sumMode > 0 AND event IN ${WHOLE}))`,
    whole,
  )
  for (const one of watched) tellPassed(server, one)
})

whenAdded('financeWarned', ({ db }) => {
  for (const one of db.all<ContentRow>(`SELECT * FROM contentLinks WHERE ${WATCHED}`)) newWarnings(db, one)
})
