import type { ContentLink, DEvent } from '@/model/events'
import { dialog } from '@/services/dialogs'

/** Another list or project for an event. It has moved when the answer comes. */
export const moveElsewhere = dialog<{ object: DEvent }>('durationevent/dialogs/DlgEventMoveExtra')
/** Events of other places for a task list, which shows them when the answer comes. */
export const referTo = dialog<{ object: { idCode: string; title?: string } }>('durationevent/dialogs/DlgEventRefe')
/** Which tasks of a list wait for which. */
export const orderTasks = dialog<{ object: ContentLink }, { object: DEvent }>('durationevent/dialogs/DlgSetPreEvents', {
  size: 'middle',
})
