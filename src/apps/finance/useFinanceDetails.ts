import { computed, ref, shallowRef } from 'vue'
import { queryRows } from '@/components/lists/queryRows'
import { useLoad } from '@/components/useLoad'
import { actionSheet, modal, toast } from '@/kit/voices'
import { ContentClass } from '@/model/eventClasses'
import type { ContentLink } from '@/model/events'
import * as codes from '@/model/finance'
import type { FinanceContent, FinanceEntry, FinanceRefer, FinanceSummary } from '@/model/finance'
import { isClass } from '@/model/objects'
import { $utils } from '@/services'
import { showFailure } from '@/services/failure'
import { silently } from '@/services/gateway'

const { DC, uiService } = $utils

export const sumModes = ['不汇总', '仅汇总实际', '仅汇总预算', '全部汇总']

/**
 * Everything behind the sums of a finance content. The server sums up anew after each change. A snapshot holds it as it
 * was; older ones hold the sums alone, and find today's entries.
 */
export function useFinanceDetails({ idCode, finance, details }: FinanceContent, link?: Partial<ContentLink>) {
  const isFrozen = isClass(link, ContentClass.SnapshotLink)
  const sums = shallowRef<FinanceSummary>()
  const entries = shallowRef<FinanceEntry[]>([])
  const parts = shallowRef<FinanceSummary[]>([])
  const refers = ref<FinanceRefer[]>([])

  const own = useLoad(
    () => queryRows(codes.queryFinanceDetails, { idCode }),
    ([row]) => {
      if (!row) return
      sums.value = isFrozen ? finance : row.finance
      entries.value = row.details
    },
  )
  const others = useLoad(
    () => queryRows(codes.queryFinanceParts, { idCode }),
    ([row]) => {
      if (!row) return
      parts.value = row.finance.children
      refers.value = row.finance.refers
    },
  )
  async function reload() {
    if (isFrozen && details) {
      sums.value = finance
      entries.value = details.entries
      parts.value = details.parts
      return
    }
    await own.load()
    await others.load()
  }
  void reload()

  /** What a colleague did before is the reason of many a refusal. */
  async function run(work: () => Promise<unknown>) {
    await work().catch(showFailure)
    await silently(own.load)
  }

  async function remove(entry: FinanceEntry) {
    const me = DC.getSubject().idCode
    if (entry.creator?.idCode !== me && link?.creator?.idCode !== me) return toast('没有权限')
    if (!(await modal({ title: '询问', content: '确认删除该笔明细？' })).confirm) return
    await run(() => uiService.executeBffAction(codes.deleteEntry, { vars: { object: { idCode: entry.idCode } } }))
  }

  /** Shown at once, and back as it was when the server refuses. */
  async function setRefer(refer: FinanceRefer, change: Partial<FinanceRefer>) {
    const { sumMode, exchange } = refer
    Object.assign(refer, change)
    const vars = {
      object: { idCode: refer.idCode },
      sumMode: refer.sumMode,
      exchange: refer.exchange,
      _base: { sumMode, exchange },
    }
    await run(() =>
      uiService.executeBffAction(codes.setSumMode, { vars }).catch(error => {
        Object.assign(refer, { sumMode, exchange })
        throw error
      }),
    )
  }
  async function chooseMode(refer: FinanceRefer) {
    const sumMode = await actionSheet({ title: '汇总设置', items: sumModes, color: '#008AFF' })
    if (sumMode >= 0) await setRefer(refer, { sumMode })
  }

  return {
    isFrozen,
    isToday: isFrozen && !details,
    sums,
    entries,
    parts,
    refers,
    isLoading: computed(() => own.isLoading.value || others.isLoading.value),
    /** nothing is known of what didn't load, least of all that there is none */
    failed: computed(() => !!(own.failure.value || others.failure.value)),
    reload,
    remove,
    setRefer,
    chooseMode,
  }
}
