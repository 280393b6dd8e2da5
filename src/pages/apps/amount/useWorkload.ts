/*
 * Holds the total, unit and progress as editable fields beside the stored workload. A change of
 * the stored values refills the fields; the end of an input compares them with the stored ones and
 * saves only a difference. Each save goes through send, which writes the new values into the
 * stored workload once it has succeeded. Changes that set the completed sum directly also drop the
 * reports, so they ask first.
 */
import { ref, watch } from 'vue'
import { modal } from '@/kit/voices'
import { progressOf, setWorkload, type Workload } from '@/model/workload'
import type { useContentCard } from '@/pages/apps/durationevent/containers/useContentCard'
import { $utils } from '@/services'

type Save = ReturnType<typeof useContentCard>['save']

/** The total, its unit and how far the work has come, as the user changes them. */
export function useWorkload(stored: () => Workload, save: Save) {
  const amount = ref('')
  const unit = ref('')
  const progress = ref(0)
  // Text that is no number counts as 0, the same as no total.
  const total = () => Number(amount.value) || 0

  // Also serves as the undo: it overwrites what was typed with the stored values.
  function show() {
    const workload = stored()
    amount.value = workload.amount ? String(workload.amount) : ''
    unit.value = workload.unit ?? ''
    progress.value = workload.progress ?? 0
  }
  watch(() => [stored().amount, stored().unit, stored().progress, stored().currAmount], show, { immediate: true })

  /** Both fields always go together, so that quick changes don't undo each other. */
  async function send(done: Pick<Workload, 'progress' | 'currAmount'>) {
    const { idCode } = stored()
    const remark = total() ? `${total()}${unit.value}` : ''
    const vars = { idCode, amount: total(), unit: unit.value, remark, ...done }
    const isSaved = await save('正在保存...', () =>
      $utils.uiService.executeBffAction(setWorkload, { object: { ...stored(), ...vars }, vars }),
    )
    // Reports are emptied only when a completed sum was sent along. Otherwise the last argument is
    // false, which Object.assign ignores.
    if (isSaved) Object.assign(stored(), vars, done.currAmount !== undefined && { details: [] })
    return isSaved
  }
  // A new total moves the percentage while the completed sum stays: 3 done of 8 is 37.5. No
  // currAmount is sent, so the reports survive.
  const sendFields = () => send({ progress: progressOf(stored().currAmount ?? 0, total()) })

  /** What is done in all is either reported or set; setting it clears the reports. */
  async function mayClearReports() {
    if (!stored().details?.length) return true
    const content = '直接修改进度将会清除报量明细，是否继续?'
    return (await modal({ title: '询问', content, confirmText: '继续', cancelText: '放弃' })).confirm
  }

  async function endTotal() {
    // Refilling tidies text that means the same number, such as 5.0 for 5.
    if (total() === (stored().amount ?? 0)) return show()
    if (total()) return void sendFields()
    // Without a total there is nothing to measure against, so progress and completed sum both go
    // to 0. That clears the reports, hence the question.
    if (await mayClearReports()) await send({ progress: 0, currAmount: 0 })
    else show()
  }

  async function endUnit() {
    if (unit.value !== (stored().unit ?? '')) await sendFields()
  }

  // Sets progress directly and derives the completed sum from it: 30 percent of 50 is 15. If the
  // user declines or saving fails, the fields return to the stored values.
  async function slide(to: number) {
    if (to === stored().progress) return
    const currAmount = Math.round((to / 100) * total())
    if (!(await mayClearReports()) || !(await send({ progress: to, currAmount }))) show()
  }

  return { amount, unit, progress, endTotal, endUnit, slide }
}
