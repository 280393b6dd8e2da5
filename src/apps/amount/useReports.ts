import { computed, ref, watch } from 'vue'
import { modal, toast } from '@/kit/voices'
import { typedNumber } from '@/model/typedNumber'
import * as codes from '@/model/workload'
import { sumOf, type Workload, type WorkloadDetail } from '@/model/workload'
import { $utils } from '@/services'
import { useBegun } from '@/services/begun'
import { isRefusal, showFailure } from '@/services/failure'
import { rewriting } from '@/services/rewriting'
import type { useContentCard } from '@/event/useContentCard'

const { DC, getNewUUID, uiService } = $utils
const amountOf = (row?: WorkloadDetail) => typedNumber(row?.amount ?? '') ?? 0
export const keyOf = ({ idCode, id }: WorkloadDetail) => idCode || id

type Card = Pick<ReturnType<typeof useContentCard>, 'canEdit' | 'change'>
/** A row that waits for its writer, with the amount that he found there. */
interface Begun {
  row: WorkloadDetail
  before?: number
}

/** What members have reported, with the row that the user is about to add. */
export function useReports(stored: () => Workload, { canEdit, change }: Card) {
  const rows = ref<WorkloadDetail[]>([])
  /** the key of the row that the user has touched */
  const current = ref<string>()
  /** the key of the row that is on its way; only the last one can be written */
  const saving = ref<string>()
  const isSaving = computed(() => !!rows.value.length && saving.value === keyOf(rows.value.at(-1)!))

  /** the amounts that the user found */
  const found = new Map<string, number>()
  const isTyped = (row: WorkloadDetail) => !row.idCode || amountOf(row) !== found.get(row.idCode)
  const unsaved = computed(() => rows.value.filter(row => isTyped(row) && String(row.amount).trim()))

  const isUnsaved = () => unsaved.value.length > 0

  const place = canEdit.value ? `reports ${stored().idCode}` : undefined
  const begun = useBegun(
    'forms',
    () => place,
    (): Begun[] | undefined => {
      const rows = unsaved.value.map(row => ({ row, before: found.get(row.idCode) }))
      return rows.length ? rows : undefined
    },
  )
  for (const { row, before = 0 } of begun.left ?? []) {
    found.set(row.idCode, before)
    rows.value.push(row)
  }

  /** What is being written stays, whatever others report meanwhile. */
  function show() {
    const { details } = stored()
    if (!details) return
    const typed = new Map(rows.value.filter(isTyped).map(row => [row.idCode, row]))
    const saved = details.map(row => {
      const mine = typed.get(row.idCode)
      // its answer may have been lost
      if (!mine || amountOf(mine) === amountOf(row)) found.set(row.idCode, amountOf(row))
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
  const writers = new Map<string | undefined, ReturnType<typeof rewriting>>()
  function send(row: WorkloadDetail, amount: number, before: number) {
    // a new row has the same one once the server knows it
    const key = row.id ?? row.idCode
    const inWords = writers.get(key) ?? rewriting()
    writers.set(key, inWords)
    return inWords(String(amount), String(before), async (words, known) => {
      const vars = { ...row, amount: Number(words), _base: { amount: Number(known) } }
      const code = row.idCode ? codes.setWorkloadDetail : codes.addWorkloadDetail
      const reply = await uiService.executeBffAction(code, { vars })
      row.idCode = reply.result.object.idCode
      return reply
    })
  }

  /** Rows that the server didn't answer for. They are sent again once it can be reached. */
  const unanswered = new Set<string>()
  async function write(row: WorkloadDetail) {
    const amount = typedNumber(row.amount)
    if (amount === undefined || amount < 0) return toast('请输入正确的数量')
    const before = found.get(row.idCode) ?? 0
    if (amount === before) {
      row.amount = amount || ''
      return show()
    }
    const [total = 0, sum] = [stored().amount, sumOf(rows.value.map(amountOf))]
    if (total > 0 && sum > total) toast('报量合计超出总量，请检查')
    const key = keyOf(row)!
    unanswered.delete(key)
    saving.value = key
    try {
      const { result } = await change(() => send(row, amount, before))
      rows.value = rows.value.filter(other => other !== row)
      take(result.workload)
      if (current.value === key) current.value = result.object.idCode
      begun.settle()
    } catch (error) {
      if (!isRefusal(error)) unanswered.add(keyOf(row)!)
      showFailure(error, '保存失败')
    }
    saving.value = undefined
  }
  const writing = new Map<WorkloadDetail, Promise<unknown>>()
  async function end(row: WorkloadDetail) {
    // its field was left for the answer, or is gone with its row
    if (keyOf(row) === asked || !rows.value.includes(row)) return
    if (!writing.has(row)) writing.set(row, write(row))
    await writing.get(row)
    writing.delete(row)
  }
  /** What the user has typed, before he goes. */
  async function save() {
    for (const row of unsaved.value) await end(row)
  }

  async function remove(row: WorkloadDetail) {
    if (row.idCode || amountOf(row)) {
      asked = keyOf(row)
      const { confirm } = await modal({ title: '询问', content: '确定要删除报量明细吗?' })
      asked = undefined
      if (!confirm) return end(row)
    }
    rows.value = rows.value.filter(other => other !== row)
    begun.settle()
    if (!row.idCode) return
    try {
      take((await change(() => uiService.executeBffAction(codes.delWorkloadDetail, { object: row }))).result.workload)
    } catch (error) {
      show()
      showFailure(error)
    }
  }

  /** The server may have such a row already, which would stand there twice. Once a connection, or nobody had peace. */
  const settled = new Set<string>()
  function settle() {
    for (const row of rows.value) {
      const key = keyOf(row)!
      if (!unanswered.has(key) || settled.has(key)) continue
      settled.add(key)
      void end(row)
    }
  }
  function reconnected() {
    settled.clear()
    settle()
  }
  const follow = () => (show(), settle())
  watch(() => stored().details, follow, { immediate: true })

  return { rows, current, isSaving, unsaved, isUnsaved, forget: begun.forget, add, end, save, remove, reconnected }
}
export type Reports = ReturnType<typeof useReports>
