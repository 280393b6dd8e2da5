import type { DEvent } from '@/model/events'
import { applyDefaultTemplate } from '@/model/subEvents'
import { $utils } from '@/services'

/** Fills an event from one of the user's own templates, and answers it as it is then. */
export async function fillFromOwn(event: { idCode: string }, template: { idCode: string }): Promise<DEvent> {
  const vars = { object: { idCode: event.idCode }, template: { idCode: template.idCode } }
  return (await $utils.uiService.executeBffAction(applyDefaultTemplate, { vars })).result
}
