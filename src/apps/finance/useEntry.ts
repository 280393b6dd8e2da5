import { onScopeDispose, reactive, ref, shallowRef } from 'vue'
import { underMark } from '@/components/page/underMark'
import { toast } from '@/kit/voices'
import * as codes from '@/model/finance'
import type { BudgetType, FinanceEntry } from '@/model/finance'
import { oncePossible } from '@/event/creating'
import { $utils } from '@/services'
import { isRefusal } from '@/services/failure'

const { executeBffAction } = $utils.uiService

/** An entry that is being written. The server prepares it first, so that files can be put to it. */
export function useEntry(content: { idCode: string }, tenant?: { idCode: string }) {
  const entry = shallowRef<FinanceEntry>()
  const typed = reactive({ value: '', isPay: true, remark: '', createTime: new Date().toISOString() })
  const type = ref<BudgetType>()
  const types = shallowRef<{ payTypes: BudgetType[]; incomeTypes: BudgetType[] }>({ payTypes: [], incomeTypes: [] })

  async function prepare() {
    const { result } = await executeBffAction(codes.prepareEntry, { vars: { object: { idCode: content.idCode } } })
    entry.value = reactive(result)
  }

  /** Whoever chooses one asks again, since they may not have come when the editor opened. */
  async function loadTypes() {
    if (!tenant || types.value.payTypes.length || types.value.incomeTypes.length) return
    const vars = { _tenant: tenant, content: { idCode: content.idCode } }
    types.value = (await executeBffAction(codes.getBudgetTypes, { vars })).result
  }
  async function open() {
    try {
      await prepare()
      await loadTypes()
    } catch (error) {
      // saving tries again
      $utils.qnLogs.log('准备明细出错', error)
    }
  }

  function setPay(isPay: boolean) {
    if (isPay !== typed.isPay) type.value = undefined
    typed.isPay = isPay
  }

  /** Whoever gives up what nobody heard to be saved, or what lacks its files, has recorded nothing. */
  let unheard: FinanceEntry | undefined
  onScopeDispose(() => {
    const object = unheard && { idCode: unheard.idCode }
    if (object) void oncePossible(() => executeBffAction(codes.deleteEntry, { vars: { object } }))
  })

  /** The saved entry, or undefined when it wasn't saved. */
  async function save(saveFiles: (entry: FinanceEntry) => Promise<unknown> | undefined) {
    const isSaved = await underMark(
      async () => {
        if (!entry.value) await prepare()
        const saved = entry.value!
        const { idCode, name, price, remark } = type.value ?? {}
        const budgetType = idCode ? { idCode, name: name!, price, remark } : undefined
        const object = { idCode: saved.idCode }
        await executeBffAction(codes.saveEntry, {
          vars: { ...typed, object, content: { idCode: content.idCode }, budgetType, value: Number(typed.value) },
        }).catch((error: unknown) => {
          unheard = isRefusal(error) ? undefined : saved
          throw error
        })
        unheard = saved
        await saveFiles(saved)
        unheard = undefined
      },
      '',
      '请稍后再试',
    )
    return isSaved ? entry.value : undefined
  }

  /** The next one has the same category, remark and time. */
  async function next() {
    typed.value = ''
    entry.value = undefined
    await prepare().catch(() => toast('请稍后再试'))
  }

  return { entry, typed, type, types, open, loadTypes, setPay, save, next }
}
