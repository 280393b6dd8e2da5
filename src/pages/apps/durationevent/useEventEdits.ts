/*
 * Lets the user rename an event, rewrite its text, or finish and restart it. The two edits share
 * one loop that opens a card, saves what was typed and opens the card again if that fails. A
 * change of state asks for confirmation instead and is merged into the event. After each success
 * the caller's `changed` runs.
 */
import { dispatch } from '@/app/actions'
import { usePage } from '@/kit/pages'
import { hideLoading, modal, showLoading } from '@/kit/voices'
import type { DEvent } from '@/model/events'
import { $utils } from '@/services'
import { Failure, showFailure } from '@/services/failure'

interface Question {
  title: string
  value: string
  placeholder: string
  maxLength: number
}

/** What a user may change in an event's head: its title, its text and its state. `changed` loads it anew. */
export function useEventEdits(event: DEvent, changed: () => unknown) {
  const page = usePage()

  // The card gets `vars` itself and the answer is read from `vars.value`, so the card has to write
  // the typed text there. A close that follows a confirm has no effect, as a promise settles only
  // once. Undefined means given up, while an empty string is an answer.
  const ask = (card: string, vars: Question) =>
    new Promise<string | undefined>(resolve => {
      const view = { viewPath: `apps/durationevent/cards/${card}`, container: 'popupLineContainer' }
      $utils.viewService.popupCard(page, view, {
        vars: vars as never,
        events: { confirm: () => resolve(vars.value.trim()), close: () => resolve(undefined) },
      })
    })

  /** Until it is saved or given up; what was typed stays offered. */
  async function edit(card: string, vars: Question, save: (text: string) => Promise<unknown>) {
    for (;;) {
      const text = await ask(card, vars)
      if (text === undefined) return
      try {
        await save(text)
        // Returned without await, so a failing reload goes to the caller and doesn't open the card
        // again for a text already saved.
        return changed()
      } catch (error) {
        showFailure(error)
      }
    }
  }

  /** Other views show the new title at once. */
  function save(vars: { title?: string; content?: { text: string } }) {
    // A copy carries the new title, so a refused save leaves the page's own event as it was.
    const object: DEvent = { ...event, ...(vars.title && { title: vars.title }) }
    return dispatch('apps/durationevent/saveEventContent', { object, vars })
  }

  return {
    rename: () =>
      edit(
        'CrdPopLineEditor',
        { title: '标题', value: event.title ?? '', placeholder: '请输入标题', maxLength: 500 },
        async title => {
          // Thrown inside the loop, this shows the message and asks again. The text below has no
          // such check and may be emptied.
          if (!title) throw new Failure('请输入标题')
          await save({ title })
        },
      ),
    write: () =>
      edit(
        'CrdPopTextEditor',
        { title: '内容', value: event.content?.text ?? '', placeholder: '请输入内容', maxLength: -1 },
        text => save({ content: { text } }),
      ),

    async toggleState(isFinished: boolean) {
      const { confirm } = await modal({ title: isFinished ? '是否重新开始' : '是否确认完成' })
      if (!confirm) return
      showLoading('执行中...', { mask: true })
      try {
        const action = isFinished ? 'apps/durationevent/unfinishDEvent' : 'apps/durationevent/finishDEvent'
        const { result } = await dispatch(action, { object: { idCode: event.idCode } })
        Object.assign(event, result)
        hideLoading()
        await changed()
      } catch (error) {
        hideLoading()
        showFailure(error)
      }
    },
  }
}
