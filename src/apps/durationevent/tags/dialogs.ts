import type { DEvent } from '@/model/events'
import type { TagContent } from '@/model/tags'
import { dialog } from '@/services/dialogs'

interface OfContent {
  object: TagContent
  vars: { event: DEvent; link?: { idCode?: string } }
}
/** Each choice there is kept at once, also when the user leaves with a back press. */
export const chooseTagGroup = dialog<OfContent>('durationevent/dialogs/DlgEventTagGroup')
