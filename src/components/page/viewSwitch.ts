import type { ViewRecord } from '@/model/actions'
import type { ObjectRecord } from '@/model/objects'
import { $utils } from '@/services'
import type { ViewSwitch } from '@/services/switchView'

type ShownObject = Partial<ObjectRecord> & Record<string, unknown>

interface Shown {
  object: ShownObject
  vars?: Record<string, unknown>
  views: ViewRecord[]
}

/**
 * What the page turns into when another of its views is chosen. A view may show a field of the object; `rootObject`
 * then remembers where it came from.
 *
 * | chosen view  | the page shows | next object        | rootObject  |
 * | enters field | the object     | that field's value | the object  |
 * | enters none  | a field        | rootObject         | none        |
 * | any other    |                | the same           | as it is    |
 */
export function viewSwitch({ object, vars = {}, views }: Shown, viewIndex: number): ViewSwitch {
  const view = views[viewIndex]!
  const field = view.output?.enterField
  let next = object
  if (field && object[field]) {
    next = $utils.clone(object[field] as ShownObject)
    vars.rootObject = object
  } else if (!field && vars.rootObject) {
    next = vars.rootObject as ShownObject
    vars.rootObject = undefined
  }
  const { idCode, classCodes, title } = next
  const subject = $utils.DC.getSubject()
  return { subject, object: { idCode, classCode: classCodes, title }, vars, views, viewIndex, view }
}
