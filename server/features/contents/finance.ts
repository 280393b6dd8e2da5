import { changedFields } from '@/model/based'
import * as codes from '@/model/finance'
import { FinanceClass, type BudgetType, type FinanceContent, type FinanceEntry } from '@/model/finance'
import type { Attachment } from '@/model/events'
import { newIdCode } from '@/model/objects'
import { answer, refuse, type Call } from '../../answers'
import { LEFT_OPEN } from '../../days'
import type { Db } from '../../db'
import { rewrittenParts, type Parts } from '../../rewritten'
import { contentStore } from './contentStore'
import { eventRow, Role, roleIn } from '../events/access'
import { addableKind } from '../events/adding'
import { whenCopied } from '../events/copying'
import { contentDetails, contentForm } from '../events/kinds'
import { iso } from '../events/records'
import type { ContentRow } from '../events/tables'
import { touch } from '../events/write'
import { fileHolder } from '../files/fileHolders'
import { budgetTypesOf } from './budgetTypes'
import { partsOf, referredBy, summaryOf, sumsOf } from './financeSums'
import type { EntryRow, ReferRow, StoredBudget } from './financeTables'
import { withWarnings } from './financeWarnings'
import { membershipOf } from '../people/teams'

addableKind(
  FinanceClass.Content,
  { title: '资金', icon: 'ea12', viewPath: 'apps/finance/cards/CrdFinanceContent', contentPosition: 2 },
  { order: 65, single: true },
)

const contents = contentStore<StoredBudget>(FinanceClass.Content)
const REFER = 'kelbo.finance.FinanceRefer'

function financeFor({ server: { db } }: Pick<Call, 'server'>, stored: StoredBudget, link: ContentRow): FinanceContent {
  const { budgetPaySum, budgetIncomeSum } = sumsOf(db, link)
  return {
    ...stored,
    idCode: link.content,
    readonly: !!link.locked,
    finance: summaryOf(db, link),
    budgetPaySum,
    budgetIncomeSum,
  }
}
contentForm(FinanceClass.Content, (stored, link, caller) => financeFor(caller, stored, link))

answer(codes.getFinance, call => {
  const { stored, link } = contents.seen(call, call.object.idCode ? call.object : call.vars)
  return financeFor(call, stored, link)
})

function money(value: unknown) {
  const amount = Number(value ?? 0)
  if (!Number.isFinite(amount)) refuse('请输入正确的金额')
  return amount
}

/** A plan that follows the parts has no amount of its own, whatever is shown for it. */
const budgetIn = (given: StoredBudget): codes.Budget => ({
  autoSumPay: !!given.autoSumPay,
  autoSumIncome: !!given.autoSumIncome,
  budgetPay: given.autoSumPay ? 0 : money(given.budgetPay),
  budgetIncome: given.autoSumIncome ? 0 : money(given.budgetIncome),
  checkPay: !!given.checkPay,
  checkPayRate: money(given.checkPayRate),
  checkRest: !!given.checkRest,
  checkRestValue: money(given.checkRestValue),
})
const PLANS: Parts<codes.Budget> = [
  ['支出预算', 'autoSumPay', 'budgetPay'],
  ['收入预算', 'autoSumIncome', 'budgetIncome'],
  ['支出总量预警', 'checkPay'],
  ['预警线', 'checkPayRate'],
  ['以收定支控制', 'checkRest'],
  ['余额预警值', 'checkRestValue'],
]

answer(codes.setBudget, call => {
  const { vars } = call
  const found = contents.open(call, vars.object)
  const [stored, wanted] = [found.stored, vars].map(budgetIn) as [codes.Budget, codes.Budget]
  const planned = ([first, amount = first]: unknown[]) => (first === true ? '保持同步' : String(amount))
  const budget = rewrittenParts(stored, wanted, vars._base && budgetIn(vars._base), PLANS, planned)
  withWarnings(call, found.link, () => contents.save(call, found, budget))
})

const filesOf = ({ data }: EntryRow) => (JSON.parse(data) as { attachments?: Attachment[] }).attachments ?? []

const toEntry = (row: EntryRow & Record<'typeName' | 'creatorName', string | null>): FinanceEntry => ({
  idCode: row.idCode,
  classCodes: [row.isPay ? FinanceClass.Pay : FinanceClass.Income],
  value: row.value,
  budgetTypes: row.typeName === null ? [] : [{ name: row.typeName }],
  remark: row.remark,
  attachments: filesOf(row),
  createTime: iso(row.time),
  creator: { idCode: row.creator, name: row.creatorName ?? '' },
})

const entriesOf = (db: Db, { content }: ContentRow) =>
  db
    .all<Parameters<typeof toEntry>[0]>(
      `SELECT *, (SELECT name FROM budgetTypes WHERE idCode = type) AS typeName,
         (SELECT name FROM users WHERE idCode = creator) AS creatorName
       FROM financeEntries WHERE content = ? AND saved = 1 ORDER BY time DESC, idCode`,
      content,
    )
    .map(toEntry)

answer(codes.queryFinanceDetails, call => {
  const { link } = contents.seen(call, call.vars)
  return [{ finance: summaryOf(call.db, link), details: entriesOf(call.db, link) }]
})

/** The parts behind the sums of a content, as far as the caller may see them. */
const shownParts = (caller: Pick<Call, 'server' | 'user'>, link: ContentRow) =>
  partsOf(caller.server.db, link)
    .filter(({ event }) => roleIn(caller, eventRow(caller.server, event)!) > Role.none)
    .map(part => summaryOf(caller.server.db, part))

contentDetails(FinanceClass.Content, (content, caller) => {
  const { link } = contents.seen(caller, content)
  return { details: { entries: entriesOf(caller.server.db, link), parts: shownParts(caller, link) } }
})

function prepare(call: Call<unknown>, content: { idCode?: string }, idCode = newIdCode(FinanceClass.Pay)) {
  const { link } = contents.open(call, content)
  const row = { idCode, content: link.content, creator: call.user.idCode, time: Date.now() }
  call.db.insert('financeEntries', row, 'ignore')
  return { idCode, attachments: [] }
}

/** Whoever records two at once has each for itself. Those that nobody came back to go. */
answer(codes.prepareEntry, call => {
  call.db.run('DELETE FROM financeEntries WHERE saved = 0 AND time < ?', Date.now() - LEFT_OPEN)
  return prepare(call, call.vars.object)
})

function entryFor(call: Call<unknown>, idCode = '') {
  const entry = call.db.get<EntryRow>('SELECT * FROM financeEntries WHERE idCode = ?', idCode)
  if (!entry) refuse('该笔明细不存在或已被删除', 'finance.noEntry')
  return { entry, ...contents.seen(call, { idCode: entry.content }) }
}

function ownEntry(call: Call<unknown>, idCode?: string) {
  const { entry } = entryFor(call, idCode)
  if (entry.creator !== call.user.idCode) refuse('没有权限', 'finance.forbidden')
  return { entry, ...contents.open(call, { idCode: entry.content }) }
}

answer(codes.saveEntry, call => {
  const { db, vars, user } = call
  // he came back to it all the same
  if (vars.content && vars.object?.idCode?.startsWith(`${FinanceClass.Pay}@`))
    prepare(call, vars.content, vars.object.idCode)
  const { entry, link, row } = ownEntry(call, vars.object?.idCode)
  const [value, time] = [money(vars.value), Date.parse(vars.createTime)]
  if (!value) refuse('请输入金额')
  if (Number.isNaN(time)) refuse('时间不正确')
  const type = vars.budgetType?.idCode
  const isKnown =
    !type ||
    db.get('SELECT 1 FROM budgetTypes WHERE idCode = ? AND tenant = ? AND isPay = ?', type, row.tenant, !!vars.isPay)
  if (!isKnown) refuse('分类不存在或已被删除')
  withWarnings(call, link, () => {
    db.run(
      'UPDATE financeEntries SET saved = 1, isPay = ?, value = ?, type = ?, remark = ?, time = ? WHERE idCode = ?',
      !!vars.isPay,
      value,
      type ?? null,
      String(vars.remark ?? ''),
      time,
      entry.idCode,
    )
    touch(call.server, row, user.idCode)
  })
})

answer(codes.deleteEntry, call => {
  const { entry, link, row } = entryFor(call, call.vars.object?.idCode)
  if (![entry.creator, link.creator].includes(call.user.idCode)) refuse('没有权限', 'finance.forbidden')
  contents.open(call, { idCode: entry.content })
  withWarnings(call, link, () => {
    call.db.run('DELETE FROM financeEntries WHERE idCode = ?', entry.idCode)
    touch(call.server, row, call.user.idCode)
  })
})

fileHolder({
  table: 'financeEntries',
  check: entryFor,
  edit(call, holder, change) {
    const { entry } = ownEntry(call, holder)
    const data = JSON.stringify({ attachments: change(filesOf(entry)) })
    call.db.run('UPDATE financeEntries SET data = ? WHERE idCode = ?', data, holder)
  },
})

answer(codes.queryFinanceParts, call => {
  const { db, server } = call
  const { link } = contents.seen(call, call.vars)
  const isSeen = ({ event }: ContentRow) => roleIn(call, eventRow(server, event)!) > Role.none
  const refers = referredBy(db, link)
    .filter(isSeen)
    .map(part => {
      db.insert('financeRefers', { idCode: newIdCode(REFER), content: link.content, referTo: part.content }, 'ignore')
      const { idCode, sumMode, exchange } = db.get<ReferRow>(
        'SELECT * FROM financeRefers WHERE content = ? AND referTo = ?',
        link.content,
        part.content,
      )!
      return { idCode, sumMode, exchange: !!exchange, referTo: summaryOf(db, part) }
    })
  return [{ finance: { children: shownParts(call, link), refers } }]
})

const MONEY_OF = 'SELECT content FROM contentLinks WHERE event = ? AND kind = ? AND isPrivate = 0'
/** How linked events count is planned with the money. They may have been copied along. */
whenCopied(FinanceClass.Content, (server, from, to, { copies, creator }) => {
  const { db } = server
  const counted = db.all<ReferRow & { event: string }>(
    `SELECT financeRefers.*, event FROM financeRefers JOIN contentLinks ON contentLinks.content = referTo
     WHERE financeRefers.content = ? AND sumMode > 0`,
    from,
  )
  for (const { event, referTo, sumMode, exchange } of counted) {
    // what he can't see would stand alone in the copy's sums
    if (roleIn({ server, user: { idCode: creator } }, eventRow(server, event)!) === Role.none) continue
    const copy = copies.get(event)
    const own = copy && db.get<ContentRow>(MONEY_OF, copy, FinanceClass.Content)?.content
    const row = { idCode: newIdCode(REFER), content: to, referTo: own ?? referTo, sumMode, exchange }
    db.insert('financeRefers', row, 'ignore')
  }
})

answer(codes.setSumMode, call => {
  const { db, vars } = call
  const refer = db.get<ReferRow>('SELECT * FROM financeRefers WHERE idCode = ?', vars.object?.idCode ?? '')
  if (!refer) refuse('关联项不存在或已被删除', 'finance.noRefer')
  const { link, row } = contents.open(call, { idCode: refer.content })
  contents.seen(call, { idCode: refer.referTo })
  if (![0, 1, 2, 3].includes(vars.sumMode)) refuse('没有该汇总方式')
  const wanted = { sumMode: vars.sumMode, exchange: !!vars.exchange }
  const { sumMode, exchange } = { ...refer, ...changedFields(wanted, vars._base) }
  withWarnings(call, link, () => {
    db.run('UPDATE financeRefers SET sumMode = ?, exchange = ? WHERE idCode = ?', sumMode, exchange, refer.idCode)
    touch(call.server, row, call.user.idCode)
  })
})

answer(codes.getBudgetTypes, call => {
  const tenant = call.vars._tenant?.idCode ?? ''
  const { content } = call.vars
  const records = !!content && contents.seen(call, content).row.tenant === tenant
  if (!records && !membershipOf(call.server, tenant, call.user.idCode)) return { payTypes: [], incomeTypes: [] }
  const rows = budgetTypesOf(call.db, tenant)
  const below = (isPay: number, parent: string | null): BudgetType[] =>
    rows
      .filter(row => row.isPay === isPay && row.parent === parent)
      .map(({ idCode, name, price, remark }) => ({
        idCode,
        name,
        price: price ?? undefined,
        remark,
        children: below(isPay, idCode),
      }))
  return { payTypes: below(1, null), incomeTypes: below(0, null) }
})
