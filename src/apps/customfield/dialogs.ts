import type { DEvent } from '@/model/events'
import type { FieldsContent } from '@/model/forms'
import { dialog } from '@/services/dialogs'

interface Form {
  object: FieldsContent
  /** a workspace's forms are offered in its events */
  vars: { event: { root?: Pick<DEvent, 'tenant'> | null; tenant?: DEvent['tenant'] } }
}
/** Chooses the form of a content; of one that has a form, its fields. */
export const chooseForm = dialog<Form>('customfield/dialogs/DlgFieldDefineGroup')
