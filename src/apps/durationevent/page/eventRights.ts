import { EventClass, EventRight } from '@/model/eventClasses'
import { isGranted, type DEvent } from '@/model/events'
import { isClass } from '@/model/objects'
import { rootOf } from '@/event/eventContext'

/** What the user may see and do on an event's page. */
export function eventRights(event: DEvent, readonly = false) {
  const template = event._templateSettings ?? {}
  const canEdit = !readonly && !isGranted(event, EventRight.readonly)
  const isTemplate = isClass(rootOf(event), EventClass.Template)
  const isSnapshot = isClass(rootOf(event), EventClass.Snapshot)
  const canShowTitle = !template.noSetTitle
  return {
    canEdit,
    isTemplate,
    isSnapshot,
    canShowState: !isTemplate,
    canEditState: canEdit && isGranted(event, EventRight.editState) && !template.noManualFinish,
    canShowTitle,
    canEditTitle: canShowTitle && canEdit && isGranted(event, EventRight.editTitle),
    canShowLog: canShowTitle && !isSnapshot,
    canShowMember: !isTemplate && !isSnapshot && !template.noSetMember,
    canShowTools: !template.noTools,
  }
}
export type EventRights = ReturnType<typeof eventRights>
