/** The service runs these by their names, which stay as they are, odd spellings too. Nothing in the app does. */
import { getFieldsContent } from '@/model/forms'
import type { ContentLink } from '@/model/events'
import { $utils } from '@/services'
import { ask } from '@/services/dialogs'
import type { CallParams } from '@/services/params'
import { chooseForm } from './dialogs'

/** Lets whoever keeps a form change its fields, from a content that uses it. */
export async function editFields({ object }: CallParams & { object: ContentLink }): Promise<unknown> {
  const content = { idCode: object.content!.idCode }
  const { result } = await $utils.uiService.executeBffAction(getFieldsContent, { object: content, vars: content })
  // each change is saved at once, so there is something new also for whoever goes back
  return ask(chooseForm, { object: result, vars: { event: object.source ?? {} } })
}
