/*
 * Keeps an editable copy of a workload's reports and sends each change to the server. Rows are
 * copied from the stored workload whenever its details are replaced, so typing doesn't touch the
 * stored ones. Adding only makes a local row; ending the input saves it, and the workload in the
 * answer is merged into the stored one, which rebuilds the rows.
 */
import { ref, watch } from 'vue'
import { modal, toast } from '@/kit/voices'
import * as codes from '@/model/workload'
import type { Workload, WorkloadDetail } from '@/model/workload'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'

const { DC, getNewUUID, uiService } = $utils
/**
 * Empty, missing or unreadable amounts count as 0.
 */
const amountOf = (row?: WorkloadDetail) => Number(row?.amount) || 0
/**
 * A row that isn't saved has an empty idCode, so its local id stands in until the server has named
 * it.
 */
export const keyOf = ({ idCode, id }: WorkloadDetail) => idCode || id

/** What members have reported, with the row that the user is about to add. */
export function useReports(stored: () => Workload, changed: () => void) {
  const rows = ref<WorkloadDetail[]>([])
  /** the key of the row that the user has touched */
  const current = ref<string>()
  const isSaving = ref(false)

  // An amount of 0 turns into an empty field.
  const show = () => (rows.value = stored().details?.map(row => ({ ...row, amount: row.amount || '' })) ?? [])
  watch(() => stored().details, show, { immediate: true })

  function take(workload: Workload) {
    Object.assign(stored(), workload)
    changed()
  }

  function add() {
    const last = rows.value.at(-1)
    // A last row that is neither saved nor filled in is used again, so that repeated adding
    // doesn't pile up empty rows.
    if (!last || last.idCode || amountOf(last)) {
      const { idCode, unit } = stored()
      const [createTime, creator] = [new Date().toISOString(), DC.getSubject()]
      rows.value.push({ id: getNewUUID(), idCode: '', owner: { idCode }, unit, amount: '', createTime, creator })
    }
    current.value = keyOf(rows.value.at(-1)!)
  }

  async function end(row: WorkloadDetail) {
    const amount = amountOf(row)
    const before = stored().details?.find(({ idCode }) => idCode === row.idCode)
    // An unsaved row has no stored counterpart and compares with 0, so leaving it empty sends
    // nothing.
    if (amount === amountOf(before)) return void (row.amount = amount || '')
    const [total = 0, sum] = [stored().amount, rows.value.reduce((all, one) => all + amountOf(one), 0)]
    // Only a warning: with a total of 10, rows of 6 and 5 make 11 and are still saved.
    if (total > 0 && sum > total) toast('报量合计超出总量，请检查')
    isSaving.value = true
    try {
      const code = row.idCode ? codes.setWorkloadDetail : codes.addWorkloadDetail
      const { result } = await uiService.executeBffAction(code, { vars: { ...row, amount } })
      take(result.workload)
      // A new row was marked by its local id; after saving it is known by its idCode, so the mark
      // has to follow.
      current.value = result.object.idCode
    } catch (error) {
      showFailure(error, '保存失败')
    }
    isSaving.value = false
  }

  async function remove(row: WorkloadDetail) {
    // A row that is unsaved and empty goes without a question.
    if (row.idCode || amountOf(row)) {
      const { confirm } = await modal({ title: '询问', content: '确定要删除报量明细吗?' })
      if (!confirm) return
    }
    // The row disappears before the server answers; if that call fails, show() brings it back from
    // the stored details.
    rows.value = rows.value.filter(other => other !== row)
    if (!row.idCode) return
    try {
      take((await uiService.executeBffAction(codes.delWorkloadDetail, { object: row })).result.workload)
    } catch (error) {
      show()
      showFailure(error)
    }
  }

  return { rows, current, isSaving, add, end, remove }
}
