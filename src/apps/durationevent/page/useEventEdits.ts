import { dispatch } from '@/apps/actions'
import { askLine } from '@/components/askLine'
import { underMark } from '@/components/page/underMark'
import { usePage } from '@/kit/pages'
import { modal } from '@/kit/voices'
import { CHANGED } from '@/model/based'
import type { DEvent } from '@/model/events'
import { Failure, showFailure } from '@/services/failure'
import { openTextEditor } from '../texts/openTextEditor'

/** What a user may change in an event's head: its title, its text and its state. `changed` loads it anew. */
export function useEventEdits(event: DEvent, changed: () => unknown) {
  const page = usePage()

  const askTitle = (value: string) =>
    askLine({ title: '标题', value, placeholder: '请输入标题', maxLength: 500, keepsTyped: true }, page).then(
      typed => typed.trim(),
      () => undefined,
    )

  return {
    /** Until it is saved or given up; what was typed stays offered. */
    async rename() {
      let _base: { title?: string } | undefined = { title: event.title ?? '' }
      for (let title: string | undefined = event.title ?? ''; ;) {
        title = await askTitle(title)
        if (title === undefined || title === event.title) return
        try {
          if (!title) throw new Failure('请输入标题')
          const object: DEvent = { ...event, title }
          await dispatch('apps/durationevent/saveEventContent', { object, vars: { title, _base } })
          return changed()
        } catch (error) {
          // told that a colleague has renamed it, he may keep his own words all the same
          if (error instanceof Failure && error.code === CHANGED) _base = undefined
          showFailure(error)
        }
      }
    },

    write: async () => (await openTextEditor(event)) && changed(),

    async toggleState(isFinished: boolean) {
      const { confirm } = await modal({ title: isFinished ? '是否重新开始' : '是否确认完成' })
      if (!confirm) return
      const action = isFinished ? 'apps/durationevent/unfinishDEvent' : 'apps/durationevent/finishDEvent'
      const isDone = await underMark(async () => {
        const { result } = await dispatch(action, { object: { idCode: event.idCode } })
        Object.assign(event, result)
      }, '执行中...')
      if (isDone) await changed()
    },
  }
}
