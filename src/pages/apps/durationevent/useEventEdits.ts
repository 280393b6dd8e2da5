import { computed } from 'vue'
import { dispatch } from '@/app/actions'
import { usePage } from '@/kit/pages'
import { ContentClass, EventRight } from '@/model/eventClasses'
import { isGranted, type DEvent } from '@/model/events'
import { $utils } from '@/services'
import { Failure, showFailure } from '@/services/failure'

const { dayjs, viewService } = $utils

interface Question {
  title: string
  value: string
  placeholder: string
  maxLength: number
}

interface TimeSection {
  idCode: string
  startTime?: string | null
  endTime?: string | null
}
export type TimeEnd = 'startTime' | 'endTime'

/** What a user may change on an event's page: its title, its text and its time. `changed` loads it anew. */
export function useEventEdits(event: DEvent, changed: () => unknown) {
  const page = usePage()
  const canEdit = computed(() => isGranted(event, EventRight.editTitle))
  const schedule = computed(() =>
    event.contentLinks?.find(({ contentClassCode }) => contentClassCode === ContentClass.Schedule),
  )
  const time = computed(() => schedule.value?.content as TimeSection | undefined)

  const ask = (card: string, vars: Question) =>
    new Promise<string | undefined>(resolve => {
      const view = { viewPath: `apps/durationevent/cards/${card}`, container: 'popupLineContainer' }
      viewService.popupCard(page, view, {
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
        return changed()
      } catch (error) {
        showFailure(error)
      }
    }
  }

  /** Other views show the new title at once. */
  function save(vars: { title?: string; content?: { text: string } }) {
    const object: DEvent = { ...event, ...(vars.title && { title: vars.title }) }
    return dispatch('apps/durationevent/saveEventContent', { object, vars })
  }

  return {
    canEdit,
    canSetTime: computed(() => schedule.value?.writeable === true),
    time,

    rename: () =>
      edit(
        'CrdPopLineEditor',
        { title: '标题', value: event.title ?? '', placeholder: '请输入标题', maxLength: 500 },
        async title => {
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

    /** A day without a time of day begins or ends with it. */
    async setTime(end: TimeEnd, { date, time: minutes }: { date: string; time: number }) {
      const day = dayjs(date)
      const allDay = end === 'startTime' ? day.startOf('day') : day.endOf('day')
      const chosen = minutes < 0 ? allDay : day.add(minutes, 'minute')
      try {
        const object = { ...time.value!, [end]: chosen.toISOString() }
        await dispatch('apps/durationevent/setTimeSectionContent', { object })
        await changed()
      } catch (error) {
        showFailure(error)
      }
    },
  }
}
