import { actionSheet } from '@/kit/voices'
import type { BffCode } from '@/model/codes'
import type { ContentLink, DEvent } from '@/model/events'
import * as codes from '@/model/moving'
import { $utils } from '@/services'
import { answerOf } from '@/services/dialogs'
import type { CallParams } from '@/services/params'
import { plain } from '../plainCalls'
import { moveElsewhere, referTo } from './dialogs'

export const getEventsTreeItemList = plain(codes.getProjectTree)
export const getTreeItemListForMove = plain(codes.getProjectTreeForMove)
export const getTreeItemListForShow = plain(codes.getProjectTreeForShow)
export const getEventsTreeList = plain(codes.getEventTree)

export const move = plain(codes.moveEvent)
export const refer = plain(codes.referEvents)
export const moveList = plain(codes.moveEvents)
export const copyList = plain(codes.copyEvents)
export const moveResultList = plain(codes.moveResults)
export const copyResultList = plain(codes.copyResults)

/** Lets the user put an event into another list or project. */
export function moveAction({ object }: CallParams & { object: DEvent }): Promise<true> {
  const { idCode, classCodes, title, parent } = object
  return answerOf(moveElsewhere, { object: { idCode, classCodes, title, parent } })
}

/** Lets the user show events of other places in a task list. */
export function referAction({ object }: CallParams & { object: ContentLink }): Promise<true> {
  const { content, title } = object
  return answerOf(referTo, { object: { idCode: content!.idCode, title } })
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
