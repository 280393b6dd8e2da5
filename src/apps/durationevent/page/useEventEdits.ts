import { underMark } from '@/components/page/underMark'
import { rewriteLine } from '@/components/rewriteLine'
import { usePage } from '@/kit/pages'
import { modal } from '@/kit/voices'
import type { DEvent } from '@/model/events'
import { openTextEditor } from '../texts/openTextEditor'
import { finishDEvent, saveEventContent, unfinishDEvent } from './headActions'

/** What a user may change in an event's head: its title, its text and its state. `changed` loads it anew. */
export function useEventEdits(event: DEvent, changed: () => unknown) {
  const page = usePage()

  return {
    /** Until it is saved or given up; what was typed stays offered. */
    async rename() {
      const { title: value = '' } = event
      const missing = '请输入标题'
      const line = { title: '标题', value, placeholder: missing, missing, maxLength: 500, keepsTyped: true }
      const save = (title: string, known: string) => {
        const object: DEvent = { ...event, title }
        return saveEventContent({ object, vars: { title, _base: { title: known } } })
      }
      const title = await rewriteLine(line, save, page).catch(() => value)
      if (title !== value) await changed()
    },

    write: async () => (await openTextEditor(event)) && changed(),

    async toggleState(isFinished: boolean) {
      const { confirm } = await modal({ title: isFinished ? '是否重新开始' : '是否确认完成' })
      if (!confirm) return
      const action = isFinished ? unfinishDEvent : finishDEvent
      const isDone = await underMark(async () => {
        const { result } = await action({ object: { idCode: event.idCode, parent: event.parent } as DEvent })
        Object.assign(event, result)
      }, '执行中...')
      if (isDone) await changed()
    },
  }
}
