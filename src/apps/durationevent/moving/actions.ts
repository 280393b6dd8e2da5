import { actionSheet } from '@/kit/voices'
import type { BffCode } from '@/model/codes'
import type { ContentLink, DEvent } from '@/model/events'
import * as codes from '@/model/moving'
import { $utils } from '@/services'
import { askDialog } from '@/services/dialogs'
import type { CallParams } from '@/services/params'
import { plain } from '../plainCalls'

export const getEventsTreeItemList = plain(codes.getProjectTree)
export const getTreeItemListForMove = plain(codes.getProjectTreeForMove)

export const move = plain(codes.moveEvent)
export const refer = plain(codes.referEvents)
export const moveList = plain(codes.moveEvents)
export const copyList = plain(codes.copyEvents)
export const moveResultList = plain(codes.moveResults)
export const copyResultList = plain(codes.copyResults)

/** Lets the user put an event into another list or project. */
export function moveAction({ sender, object }: CallParams & { object: DEvent }): Promise<void> {
  const { idCode, classCodes, title, parent } = object
  return askDialog({
    sender,
    object: { idCode, classCodes, title, parent } as DEvent,
    view: { viewPath: 'durationevent/dialogs/DlgEventMoveExtra' },
  })
}

/** Lets the user show events of other places in a task list. */
export function referAction({ sender, object }: CallParams & { object: ContentLink }): Promise<void> {
  const { content, title } = object
  return askDialog({
    sender,
    object: { idCode: content!.idCode, title },
    view: { viewPath: 'durationevent/dialogs/DlgEventRefe' },
  })
}

const converting =
  (single: BffCode, whole: BffCode) =>
  async ({ object }: CallParams): Promise<unknown> => {
    const sheet = { title: '选择转换模式', items: ['单独子项', '整体子项'], color: '#008AFF' }
    const way = [single, whole][await actionSheet(sheet)]
    if (!way) return Promise.reject()
    return $utils.uiService.executeBffAction(way, { object: { idCode: object?.idCode }, vars: {} })
  }
/** Makes events of what stands in a list. */
export const checkListToSubEvent = converting(codes.checkListToTasks, codes.checkListToTask)
export const subEventListToSubEvent = converting(codes.taskListToCards, codes.taskListToTask)
