import { newIdCode } from '@/model/objects'
import type { Db } from '../../db'
import type { BudgetTypeRow } from './financeTables'

type Categories = Record<string, string[]>
const usual: [isPay: boolean, categories: Categories][] = [
  [
    true,
    {
      差旅: ['交通', '住宿', '餐饮'],
      采购: ['物料', '设备'],
      推广: ['广告', '活动'],
      办公: [],
      外包: [],
      招待: [],
      其他: [],
    },
  ],
  [false, { 项目款: [], 服务费: [], 其他: [] }],
]

function addUsual(db: Db, tenant: string) {
  const add = (isPay: boolean, name: string, parent: string | null) => {
    const idCode = newIdCode('kelbo.finance.BudgetType')
    db.insert('budgetTypes', { idCode, tenant, isPay, parent, name })
    return idCode
  }
  for (const [isPay, categories] of usual)
    for (const [name, below] of Object.entries(categories)) {
      const parent = add(isPay, name, null)
      for (const child of below) add(isPay, child, parent)
    }
}

/** The categories of a workspace, which begins with the usual ones. */
export function budgetTypesOf(db: Db, tenant: string): BudgetTypeRow[] {
  const read = () => db.all<BudgetTypeRow>('SELECT * FROM budgetTypes WHERE tenant = ? ORDER BY rowid', tenant)
  const known = read()
  if (known.length) return known
  addUsual(db, tenant)
  return read()
}
