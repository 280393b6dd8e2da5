import { computed, ref, watch } from 'vue'
import { modal, toast } from '@/kit/voices'
import { CHANGED } from '@/model/based'
import { typedNumber } from '@/model/typedNumber'
import type { ResultOf } from '@/model/codes'
import * as codes from '@/model/workload'
import type { Workload, WorkloadDetail } from '@/model/workload'
import { $utils } from '@/services'
import { Failure, isRefusal, showFailure } from '@/services/failure'
import type { Reply } from '@/services/reply'
import type { useContentCard } from '@/event/useContentCard'

const { DC, getNewUUID, uiService } = $utils
const amountOf = (row?: WorkloadDetail) => typedNumber(row?.amount ?? '') ?? 0
export const keyOf = ({ idCode, id }: WorkloadDetail) => idCode || id

type Change = ReturnType<typeof useContentCard>['change']

/** What members have reported, with the row that the user is about to add. */
export function useReports(stored: () => Workload, change: Change) {
  const rows = ref<WorkloadDetail[]>([])
  /** the key of the row that the user has touched */
  const current = ref<string>()
  /** the key of the row that is on its way; only the last one can be written */
  const saving = ref<string>()
  const isSaving = computed(() => !!rows.value.length && saving.value === keyOf(rows.value.at(-1)!))

  /** The amounts that the user found. Told that a colleague has changed one, he may keep his own all the same. */
  const found = new Map<string, number>()
  const told = new Set<string>()
  const isTyped = (row: WorkloadDetail) => !row.idCode || amountOf(row) !== found.get(row.idCode)

  /** What is being written stays, whatever others report meanwhile. */
  function show() {
    const typed = new Map(rows.value.filter(isTyped).map(row => [row.idCode, row]))
    const saved = (stored().details ?? []).map(row => {
      const mine = typed.get(row.idCode)
      if (!mine || told.delete(row.idCode)) found.set(row.idCode, amountOf(row))
      return mine ?? { ...row, amount: row.amount || '' }
    })
    rows.value = [...saved, ...rows.value.filter(({ idCode }) => !idCode)] as WorkloadDetail[]
  }

  const take = (workload: Workload) => void Object.assign(stored(), workload)

  function add() {
    const last = rows.value.at(-1)
    // one that couldn't be saved is tried again first
    if (!last || last.idCode || isSaving.value) {
      const { idCode, unit } = stored()
      const [createTime, creator] = [new Date().toISOString(), DC.getSubject()]
      rows.value.push({ id: getNewUUID(), idCode: '', owner: { idCode }, unit, amount: '', createTime, creator })
    }
    current.value = keyOf(rows.value.at(-1)!)
  }

  /** the key of a row that the user is asked about */
  let asked: string | undefined
  /** Amounts of new rows that the server may have, although it never answered. */
  const unheard = new Map<string, number>()
  async function send(
    row: WorkloadDetail,
    amount: number,
    before: number,
  ): Promise<Reply<ResultOf<typeof codes.addWorkloadDetail>>> {
    if (row.idCode)
      return uiService.executeBffAction(codes.setWorkloadDetail, {
        vars: { ...row, amount, _base: { amount: before } },
      })
    const key = keyOf(row)!
    const first = unheard.get(key) ?? amount
    unheard.set(key, first)
    const reply = await uiService
      .executeBffAction(codes.addWorkloadDetail, { vars: { ...row, amount: first } })
      .catch((error: unknown) => {
        if (isRefusal(error)) unheard.delete(key)
        throw error
      })
    unheard.delete(key)
    row.idCode = reply.result.object.idCode
    return first === amount ? reply : send(row, amount, first)
  }

  async function end(row: WorkloadDetail) {
    // its field was left for the answer, or is gone with its row
    if (keyOf(row) === asked || !rows.value.includes(row)) return
    const amount = typedNumber(row.amount)
    if (amount === undefined || amount < 0) return toast('请输入正确的数量')
    const before = found.get(row.idCode) ?? 0
    if (amount === before) {
      row.amount = amount || ''
      return show()
    }
    const [total = 0, sum] = [stored().amount, rows.value.reduce((all, one) => all + amountOf(one), 0)]
    if (total > 0 && sum > total) toast('报量合计超出总量，请检查')
    const key = keyOf(row)
    saving.value = key
    try {
      const { result } = await change(() => send(row, amount, before))
      rows.value = rows.value.filter(other => other !== row)
      take(result.workload)
      if (current.value === key) current.value = result.object.idCode
    } catch (error) {
      if (error instanceof Failure && error.code === CHANGED) told.add(row.idCode)
      showFailure(error, '保存失败')
    }
    saving.value = undefined
  }

  async function remove(row: WorkloadDetail) {
    if (row.idCode || amountOf(row)) {
      asked = keyOf(row)
      const { confirm } = await modal({ title: '询问', content: '确定要删除报量明细吗?' })
      asked = undefined
      if (!confirm) return end(row)
    }
    rows.value = rows.value.filter(other => other !== row)
    if (!row.idCode) return
    try {
      take((await change(() => uiService.executeBffAction(codes.delWorkloadDetail, { object: row }))).result.workload)
    } catch (error) {
      show()
      showFailure(error)
    }
  }

  /** Where the server can be reached again it may have such a row already, which would stand there twice. */
  const settled = new Set<string>()
  function settle() {
    for (const row of rows.value) {
      const key = keyOf(row)!
      if (!unheard.has(key) || saving.value === key || settled.has(key)) continue
      settled.add(key)
      void end(row)
    }
  }
  const follow = () => (show(), settle())
  watch(() => stored().details, follow, { immediate: true })

  return { rows, current, isSaving, add, end, remove }
}
