import { computed } from 'vue'
import { usePage } from '@/kit/pages'
import { EventClass } from '@/model/eventClasses'
import type { ListItem } from '@/model/eventCodes'
import type { DEvent } from '@/model/events'
import { isClass } from '@/model/objects'
import { showFailure } from '@/services/failure'
import { rootOf } from '@/event/eventContext'
import type { Editor } from '@/event/items/useItemEditor'
import { updateTask } from '@/event/items/tasks'
import { setMembers as chooseMembers } from '../members/actions'
import { querySubEventDetail } from '../page/loadActions'
import { applyTemplate as chooseTemplate } from '../templates/actions'
import type { SubEvents } from './useSubEvents'

/** What a task has beside its words, since it is an event: people, a template to fill it, and a page of its own. */
export function useTaskEditing(tasks: SubEvents, editor: Editor, done: () => void) {
  const sender = usePage()
  const root = computed(() => rootOf(tasks.event()) as DEvent | undefined)
  /** nobody works in a draft or a template yet */
  const isWork = computed(() => !isClass(root.value, EventClass.Draft) && !isClass(root.value, EventClass.Template))

  /** Who leaves a dialog rejects it without a reason. */
  async function withTask(work: (item: ListItem & { event: DEvent }) => Promise<unknown>) {
    if (!(await editor.ensureItem())) return
    try {
      await work(editor.item.value as ListItem & { event: DEvent })
    } catch (error) {
      showFailure(error)
    }
  }

  return {
    isWork,
    setMembers: () => withTask(({ event }) => chooseMembers({ object: event, sender })),

    applyTemplate: () =>
      withTask(async item => {
        const { idCode, classCodes } = item.event
        const object = { idCode, classCodes } as DEvent
        await chooseTemplate({ object, tenant: root.value?.tenant, sender })
        const filled = await querySubEventDetail({ object })
        editor.text.value = filled.title ?? ''
        if (await editor.saved()) updateTask(item, filled)
      }),

    async open() {
      const saved = await editor.saved()
      const event = editor.item.value?.event
      if (!saved || !event) return
      done()
      tasks.open(event)
    },
  }
}
